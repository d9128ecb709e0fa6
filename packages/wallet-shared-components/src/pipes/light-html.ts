/** An honest text of 300 kB has a few thousand elements. */
const maxElements = 10_000;
const tagsAtOnce = 50;

/**
 * The text up to where it becomes too many elements. Parsers repeat in each paragraph the formatting that earlier ones
 * left open, so 5 kB can become 200,000 elements, which freeze the page.
 */
export function lightHtml(html: string): string {
  const parsed = document.implementation.createHTMLDocument(); // inert: it loads and runs nothing
  const tags = html.split(/(?=<)/);
  for (let start = 0; start < tags.length; start += tagsAtOnce) {
    parsed.write(tags.slice(start, start + tagsAtOnce).join(''));
    if (parsed.getElementsByTagName('*').length > maxElements) return tags.slice(0, start).join('');
  }
  return html;
}

/** The markup without what loads by itself: a picture can freeze the page. Links stay. */
export function withoutPictures(html: string): string {
  const { body } = new DOMParser().parseFromString(lightHtml(html), 'text/html'); // inert: it loads and runs nothing
  // Markup in MathML or SVG can hide a picture in a text, which appears when the result is parsed again.
  body.querySelectorAll('math, svg, [src], [srcset], [poster], [background]').forEach((element) => element.remove());
  // `proseOf` leaves styles out. Without any, reading the result once more changes nothing.
  body.querySelectorAll('[style]').forEach((element) => element.removeAttribute('style'));
  return body.innerHTML;
}
