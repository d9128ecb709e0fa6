/**
 * A browser that translates the page puts something else in the place of each text: Chrome an element, Safari another
 * text. Angular goes on to change the text that is gone, and the visitor would still read the first verdict. This puts a
 * changed text back, to be translated anew.
 */
export function followTranslation(): void {
  const parents = new WeakMap<Node, Node>();
  const changes = new MutationObserver((records) => {
    for (const { target: text } of records) {
      if (text.isConnected) continue;
      const [translation, another] = [...parents.get(text)!.childNodes].filter(isWritten);
      if (!another) translation?.replaceWith(text); // of two, nothing tells which one it is
    }
  });
  const removals = new MutationObserver((records) => {
    for (const { target, removedNodes } of records) {
      for (const text of removedNodes) {
        if (!(text instanceof Text)) continue;
        parents.set(text, target);
        changes.observe(text, { characterData: true });
      }
    }
  });
  removals.observe(document.body, { childList: true, subtree: true });
}

const isWritten = (node: Node): boolean =>
  node.nodeName === 'FONT' || (node instanceof Text && node.data.trim() !== '');
