/**
 * Ignores the second tap of a double tap when the first has put another element under the finger. It would press a
 * button of the next page, or close the dialog that has just opened.
 */
export function ignoreStrayTaps(document: Document): void {
  let last = { time: -Infinity, x: 0, y: 0, target: null as EventTarget | null, text: '' };
  document.addEventListener(
    'click',
    (event) => {
      if ((event as PointerEvent).pointerType !== 'touch') return;
      const { timeStamp: time, clientX: x, clientY: y, target } = event;
      const text = (target as Element).textContent;
      const isSecond = time - last.time < 400 && Math.hypot(x - last.x, y - last.y) < 24;
      if (isSecond && (target !== last.target || text !== last.text)) {
        event.stopImmediatePropagation();
        event.preventDefault();
      } else {
        last = { time, x, y, target, text };
      }
    },
    true,
  );
}
