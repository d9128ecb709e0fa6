/** Runs a script of an outside service in the page. Rejects if it can't be loaded. */
export function loadScript(document: Document, src: string): Promise<void> {
  const script = Object.assign(document.createElement('script'), { src });
  return new Promise((loaded, failed) => {
    script.onload = () => loaded();
    script.onerror = () => {
      script.remove();
      failed(new Error(`The script ${src} could not be loaded`));
    };
    document.head.append(script);
  });
}
