import { askPatiently } from '../promise/ask-patiently.ts';

/** Milliseconds of nothing but refusals after which a node is asked only once each time, until it answers again. */
const patience = 12_000;
/** Milliseconds. After a longer silence nobody had asked, or the phone has slept: that time does not count. */
const longestSilence = 8_000;
/** Milliseconds without a question after which patience begins anew. An open app's polls come more often. */
const recovery = 600_000;

/** For how many milliseconds each node has done nothing but refuse, by its URL: several clients can ask the same one. */
const refusals = new Map<string, { time: number; last: number }>();

/** Wraps the `fetch` of a node's client, to ask again when the node refuses because it gets too many requests. */
export const fetchWithinLimit =
  (fetchFn?: typeof fetch): typeof fetch =>
  async (url, request) => {
    const ask = async () => {
      const reply = await (fetchFn ?? fetch)(url, request);
      return { reply, isFinal: isFinal(String(url), await isOverLimit(reply, String(request?.body))) };
    };
    const { reply } = await askPatiently(ask, ({ reply, isFinal }) => {
      if (!isFinal) reply.body?.cancel().catch(() => undefined); // an unread reply would hold its connection
      return isFinal;
    });
    return reply;
  };

/** Whether asking again is of no use. */
function isFinal(url: string, isRefused: boolean): boolean {
  if (!isRefused) {
    refusals.delete(url);
    return true;
  }
  const now = Date.now(); // `performance.now()` can stand still while the phone sleeps
  const { time, last } = refusals.get(url) ?? { time: 0, last: now };
  const silence = Math.abs(now - last); // somebody may have set the clock back
  const refused = { time: silence > recovery ? 0 : time, last: now };
  if (silence <= longestSilence) refused.time += silence;
  refusals.set(url, refused);
  return refused.time >= patience;
}

/** Some nodes answer with the status 429, others with an error. A search that finds too much gets the same error. */
async function isOverLimit(reply: Response, request: string): Promise<boolean> {
  if (!reply.ok || request.includes('"eth_getLogs"')) return reply.status === 429;
  return /"code"\s*:\s*-32005\b/.test(await startOf(reply));
}

/** Not the whole reply: errors are short, and others can be very long. */
async function startOf(reply: Response): Promise<string> {
  const reader = reply.clone().body?.getReader();
  const start = await reader?.read();
  reader?.cancel().catch(() => undefined); // rejects if the connection has broken
  return new TextDecoder().decode(start?.value);
}
