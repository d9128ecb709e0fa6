/** Such as "March 5, 2023 4:07 PM", in the language of the app and in local time. */
export function dateFormatter(date: Date): string {
  const language = document.documentElement.lang || 'en-US';
  const day = date.toLocaleDateString(language, { dateStyle: 'long' });
  return `${day} ${date.toLocaleTimeString(language, { timeStyle: 'short' })}`;
}
