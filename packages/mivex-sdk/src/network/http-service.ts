import { fetchBody, type ReadOptions, type RequestConfiguration } from '@zerlin/zerlinjs/kit';
import { requiredDefined } from '../helpers/required.ts';
import { TimedCache } from '../helpers/timed-cache.ts';

/** Milliseconds. */
const lifetime = 30_000;
/** Replies by URL, for all instances. */
const replies = new TimedCache<Promise<unknown>>();

const defaultConfig = (): RequestConfiguration => ({
  method: 'GET',
  headers: { 'Content-Type': 'application/json' },
});

export class HttpService {
  /** Sends every request; resolves with the reply's body, parsed if it is JSON. */
  httpFetch: typeof fetchBody = fetchBody;

  async fetch(
    url: string,
    { body, ...config }: RequestConfiguration = defaultConfig(),
    options?: ReadOptions,
  ): Promise<unknown> {
    try {
      return await this.httpFetch(url, body === undefined ? config : { ...config, data: body }, options);
    } catch (error) {
      console.warn('Error on fetch', url); // without the body, which is signed and could be sent again
      throw error;
    }
  }

  /** Asks for a URL at most every 30 seconds. */
  fetchWithCache(url: string, config?: RequestConfiguration): Promise<unknown> {
    requiredDefined(url, 'url should be defined');
    const known = replies.get(url);
    if (known) return known;

    const reply = this.fetch(url, config);
    replies.set(url, reply, lifetime);
    reply.catch(() => replies.delete(url));
    return reply;
  }
}
