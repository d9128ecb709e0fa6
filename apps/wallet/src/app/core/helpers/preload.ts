/** Downloads what the page is about to ask for, so that it is there by then. */
export function preload(href: string, as: 'fetch' | 'image' | 'script'): void {
  const rel = as === 'script' ? 'modulepreload' : 'preload';
  const link = Object.assign(document.createElement('link'), { rel, as, href });
  if (as === 'fetch') link.crossOrigin = ''; // or `fetch` would download it again
  document.head.append(link);
}
