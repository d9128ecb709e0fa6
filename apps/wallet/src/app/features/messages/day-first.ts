/** Dates follow the language of the phone, not that of the app. */
export const isDayFirst = (): boolean => /^fr\b/i.test(navigator.language);
