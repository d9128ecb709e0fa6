/** Milliseconds of work after which the page gets to handle its user's taps. */
const longestPiece = 10;

let piece: { start: number; end: Promise<void> } | undefined;

/**
 * Await it at each small step of a long computation. It pauses until the event loop's next task, but only once this
 * task has taken too long. Computations that run side by side share a task, and so its time.
 */
export function yieldToEventLoop(): Promise<void> | undefined {
  piece ??= { start: performance.now(), end: nextTask().then(() => void (piece = undefined)) };
  return performance.now() - piece.start > longestPiece ? piece.end : undefined;
}

/** Unlike a timer, a message is neither slowed down when there are many nor in a page in the background. */
const nextTask = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
