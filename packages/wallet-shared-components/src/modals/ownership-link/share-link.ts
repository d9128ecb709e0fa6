/** The host's share sheet, handed to a modal as an input. `subject` and `message` are translation keys. */
export type ShareLink = (subject: string, message: string, url: string) => unknown;
