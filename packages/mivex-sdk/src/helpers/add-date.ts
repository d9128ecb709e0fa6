const milliseconds = { days: 86_400_000, minutes: 60_000, seconds: 1_000 };

/** A later time, in milliseconds. */
export const addDate = (count: number, unit: keyof typeof milliseconds, date = Date.now()): number =>
  date + count * milliseconds[unit];
