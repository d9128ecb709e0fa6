/**
 * A browser that translates the page puts an element in the place of each text. Angular goes on to change the text that
 * is gone, and the visitor would still read the first verdict. This puts a changed text back, to be translated anew.
 */
export function followTranslation(): void {
  const translations = new WeakMap<Node, ChildNode>();
  const changes = new MutationObserver((records) => {
    for (const { target } of records) translations.get(target)?.replaceWith(target);
  });
  const replacements = new MutationObserver((records) => {
    for (const { addedNodes, nextSibling, previousSibling, removedNodes } of records) {
      const [text] = removedNodes;
      const translation = [addedNodes[0], previousSibling, nextSibling].find((node) => node?.nodeName === 'FONT');
      if (!(text instanceof Text) || !translation) continue;
      translations.set(text, translation as ChildNode);
      changes.observe(text, { characterData: true });
    }
  });
  replacements.observe(document.body, { childList: true, subtree: true });
}
