export interface SafariWindow {
  /** Opens a link in the installed app. The page stays as it is. */
  openInApp(link: string): Promise<void>;
}

/**
 * Keeps to WebKit's rule: a page opens an app or another page only by what a tap does itself. That right lasts through
 * settled promises and for a second, but is gone once a reply has been read. A link to the app then opens its web page.
 * Runs in the page before its scripts. It is serialised to the browser, so it can use only types from this file.
 */
export function limitToTaps(appLinks: string): void {
  const page = window as unknown as SafariWindow;
  let tappedAt = -Infinity;
  const isInTap = (): boolean => performance.now() - tappedAt < 1000;
  addEventListener('click', ({ isTrusted }) => isTrusted && (tappedAt = performance.now()), { capture: true });

  const readers = [
    [Response.prototype, ['arrayBuffer', 'blob', 'json', 'text']],
    [ReadableStreamDefaultReader.prototype, ['read']],
  ] as unknown as [Record<string, () => Promise<unknown>>, string[]][];
  for (const [reader, methods] of readers) {
    for (const method of methods) {
      const read = reader[method]!;
      reader[method] = function () {
        return read.call(this).finally(() => (tappedAt = -Infinity));
      };
    }
  }

  const open = window.open.bind(window);
  window.open = (...target) => (isInTap() ? open(...target) : null);
  navigation.addEventListener('navigate', (event) => {
    const { url } = event.destination;
    if (!url.includes(appLinks) || !isInTap()) return;
    event.preventDefault();
    void page.openInApp(url);
  });
}
