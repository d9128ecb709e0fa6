/** The user has signed in to Google, but left boxes of its consent page unticked. */
export class MissingScopeError extends Error {}
