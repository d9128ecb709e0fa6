/**
 * The texts that don't fit their place: they are wider than the screen, or an element hides a part of them. Runs inside
 * the page, so it can use nothing else of this file. What the user can scroll to is not cut off.
 */
export function cutTexts(): string[] {
  const shownParent = (element: Element): Element | null => element.assignedSlot ?? element.parentElement;

  const isCut = (text: Text): boolean => {
    const range = document.createRange();
    range.selectNodeContents(text);
    const { left, right, top, bottom } = range.getBoundingClientRect();
    for (let element = text.parentElement as Element | null; element; element = shownParent(element)) {
      const { overflowX, overflowY, display } = getComputedStyle(element);
      if (display === 'inline' || display === 'contents') continue; // can't hide anything
      const frame = element.getBoundingClientRect();
      const isForScreenReader = frame.width <= 1;
      if (isForScreenReader || [overflowX, overflowY].includes('auto')) return false;
      if (overflowX === 'hidden' && (left < frame.left - 1 || right > frame.right + 1)) return true;
      if (overflowY === 'hidden' && (top < frame.top - 4 || bottom > frame.bottom + 4)) return true; // a line's own space
    }
    return left < 0 || right > innerWidth;
  };

  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const cut: string[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const isShown = text.data.trim() && text.parentElement!.checkVisibility({ visibilityProperty: true });
    if (isShown && isCut(text)) cut.push(text.data.trim());
  }
  return cut;
}
