import { askPatiently } from '../promise/ask-patiently.ts';

/** Wraps the `fetch` of a node's client, to ask again when the node refuses because it gets too many requests. */
export const fetchWithinLimit =
  (fetchFn?: typeof fetch): typeof fetch =>
  (url, request) =>
    askPatiently(
      () => (fetchFn ?? fetch)(url, request),
      async (reply) => {
        if (!(await isOverLimit(reply, String(request?.body)))) return true;
        reply.body?.cancel().catch(() => undefined); // an unread reply would hold its connection
        return false;
      },
    );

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
