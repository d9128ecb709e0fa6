/** The user's profile. The servers define its members; the SDK passes them through. */
export type UserProfile = Record<string, unknown>;
