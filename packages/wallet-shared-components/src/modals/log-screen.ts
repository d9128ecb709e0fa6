/** The host's analytics, handed to a modal as an input. */
export type LogScreen = (name: string, parameters?: { certificateId?: string | number; link?: string }) => unknown;
