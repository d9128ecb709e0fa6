/** Makes somebody's text safe to be put into HTML. */
export const escapeHtml = (text: string): string =>
  text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`);
