import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fetchWithinLimit } from './fetch-within-limit.ts';

const refusal = (): Response => new Response(null, { status: 429 });
const answer = (): Response => Response.json({ result: '0x1' });
const node = vi.fn<() => Response>();

let url: string;
let nodes = 0;
beforeEach(() => {
  vi.useFakeTimers();
  url = `https://node-${++nodes}.example`;
  node.mockReset().mockImplementation(refusal);
});
afterEach(() => {
  vi.useRealTimers();
});

/** Each client of the same node has a `fetch` of its own. */
const ask = (at = url): Promise<Response> => fetchWithinLimit(async () => node())(at, { body: '{}' });

/** How often a question goes out if the node goes on refusing. */
async function triesOf(asking: () => Promise<Response>): Promise<number> {
  node.mockClear();
  const asked = asking();
  await vi.advanceTimersByTimeAsync(13_000);
  expect((await asked).status).toBe(429);
  return node.mock.calls.length;
}

async function refuseFor(milliseconds: number): Promise<void> {
  const end = performance.now() + milliseconds;
  while (performance.now() < end) {
    void ask();
    await vi.advanceTimersByTimeAsync(1000);
  }
  await vi.advanceTimersByTimeAsync(0);
}

it('A node that has only refused for 12 s is asked once each time, until it answers', async () => {
  await refuseFor(13_000);

  for (let poll = 0; poll < 3; poll++) {
    await vi.advanceTimersByTimeAsync(540_000); // who looks in now and then does not wait each time
    expect(await triesOf(ask)).toBe(1);
  }
  expect(await triesOf(() => ask('https://another-node.example'))).toBe(5);

  node.mockImplementationOnce(answer);
  expect((await ask()).status).toBe(200);
  expect(await triesOf(ask)).toBe(5);
});

it.each<[string, () => Promise<unknown>]>([
  ['has refused for some seconds', () => refuseFor(5000)],
  [
    'refused for long, before the phone slept for hours',
    async () => {
      await refuseFor(20_000);
      vi.setSystemTime(Date.now() + 3 * 3_600_000); // `performance.now()` stands still
    },
  ],
  [
    'refuses before the phone sleeps and after it',
    async () => {
      void ask();
      await vi.advanceTimersByTimeAsync(0);
      vi.setSystemTime(Date.now() + 60_000);
    },
  ],
  [
    'refuses most of many questions',
    async () => {
      for (let time = 0; time < 30_000; time += 500) {
        if (time % 5000 === 0) node.mockImplementationOnce(answer);
        void ask();
        await vi.advanceTimersByTimeAsync(500);
      }
    },
  ],
])('A node that %s is asked patiently', async (_what, happen) => {
  await happen();
  node.mockImplementation(refusal);
  const asking = ask();
  await vi.advanceTimersByTimeAsync(2500);
  node.mockImplementation(answer);
  await vi.advanceTimersByTimeAsync(10_000);

  expect((await asking).status).toBe(200);
});
