import { afterEach, expect, it, vi } from 'vitest';
import { readServerDate } from './server-date';

/** Like an iPhone, it keeps what a server has answered, and gives it again to whoever asks for the same address. */
const answers = vi.hoisted(() => new Map<string, { headers: object }>());
vi.mock('@capacitor/core', () => ({
  Capacitor: { isNativePlatform: () => true },
  CapacitorHttp: {
    get: async ({ url }: { url: string }) => {
      if (!answers.has(url)) answers.set(url, { headers: { date: new Date().toUTCString() } });
      return answers.get(url);
    },
  },
}));

afterEach(() => vi.useRealTimers());

it('a server is asked for its date each time, though the phone keeps answers', async () => {
  vi.useFakeTimers();
  for (const day of ['Fri, 01 Jan 2027 12:00:00 GMT', 'Sat, 02 Jan 2027 12:00:00 GMT']) {
    vi.setSystemTime(new Date(day));
    expect(await readServerDate!('https://indexing.example/list?fromBlock=0')).toBe(day);
  }
});
