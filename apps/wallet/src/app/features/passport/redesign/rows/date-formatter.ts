/** Such as "March 5, 2023 4:07 PM": in English whatever the language, and in local time. */
export function dateFormatter(date: Date): string {
  const day = date.toLocaleDateString('en-US', { dateStyle: 'long' });
  return `${day} ${date.toLocaleTimeString('en-US', { timeStyle: 'short' })}`;
}
