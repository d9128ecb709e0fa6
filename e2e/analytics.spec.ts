import { expect } from 'vitest';
import { journey } from './journey.ts';

journey.for(['android', 'iphone', 'browser'] as const)(
  'the next start counts as the same user (%s)',
  async (device, { openWallet, sandbox }) => {
    // An event is sent again if its page was left before the reply.
    const starts = () => {
      const events = sandbox.services.analytics.events.filter(({ event_type }) => event_type === 'AppStart');
      return [...new Map(events.map((event) => [event.insert_id, event])).values()];
    };
    const { page } = await openWallet(device);
    await expect.poll(() => starts().length, { timeout: 20_000 }).toBe(1);
    await page.reload();
    await expect.poll(() => starts().length, { timeout: 20_000 }).toBe(2);

    const users = starts().map(({ user_id, device_id }) => ({ user_id, device_id }));
    expect(users[0]).toEqual({ user_id: expect.any(String), device_id: expect.any(String) });
    expect(users[1]).toEqual(users[0]);
  },
);
