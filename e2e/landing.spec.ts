import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';
import { loaderGone, see, tap } from './wallet.ts';

const host = 'mainnet.localhost';

const inTheApp = ({ page }: Phone): Promise<void> => page.getByRole('heading', { name: 'In the app' }).waitFor();

describe('On a phone without the app, a certificate link', () => {
  journey('shows the passport, and leads to it in the app', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: `/${id},${passphrase}` });
    await see(phone, 'Meridian 36');
    const address = phone.page.url();
    const { analytics, share } = sandbox.services;
    await expect.poll(() => share.asked('/deeplink/:kind').length).toBe(1); // before the tap
    await loaderGone(phone);

    await tap(phone, 'Get ownership');
    await inTheApp(phone);

    expect(share.asked('/deeplink/:kind')).toMatchObject([
      { params: { kind: 'passport' }, body: { zerlinLink: address } },
    ]);
    const names = analytics.events.map((event) => event.event_type).filter((name) => name.startsWith('deeplinkFront'));
    expect(names).toEqual(['deeplinkFront_Start', 'deeplinkFront_ctaButton_Click', 'deeplinkFront_ctaButton_End']);
  });

  journey.for(['silent', 500, 'no JSON'] as const)(
    'says so when the way to the app is closed (%s), and finds it later',
    async (fault, { openWallet, sandbox }) => {
      const { share } = sandbox.services;
      share.fail('/deeplink/:kind', fault);
      const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
      const phone = await openWallet('browser', { host, path: `/${id},${passphrase}` });
      await phone.page.clock.install();
      await phone.page.reload();
      await see(phone, 'Meridian 36');
      await loaderGone(phone);

      await tap(phone, 'Get ownership');
      await phone.page.clock.fastForward(10_000);
      await see(phone, 'An error occured');
      await loaderGone(phone);

      share.heal();
      await phone.page.clock.fastForward(30_000);
      await tap(phone, 'Get ownership');
      await inTheApp(phone);
    },
  );
});
