/** Milliseconds of work after which a page must get to answer its user. */
const longestPiece = 10;

let piece: { start: number; end: Promise<void> } | undefined;

/**
 * For long computations to await at each small step: a promise of the event loop's next task once this one has taken
 * too long, all that compute in it taken together.
 */
export function breathe(): Promise<void> | undefined {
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
