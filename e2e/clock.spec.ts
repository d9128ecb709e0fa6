import { dapps } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { openPassport } from './passport.ts';
import { openLink, see, tap, windTo } from './wallet.ts';

const day = 24 * 60 * 60 * 1000;

const wrongClock = 'With a clock $clock, shared links open, and WalletConnect 2 names the cause';
journey.for([
  { clock: 'two days behind', error: -2 * day },
  { clock: 'a day ahead', error: day },
])(wrongClock, async ({ error }, { openWallet, sandbox, server }) => {
  const phone = await openWallet('android', { owner: newOwner(), hasClock: true });
  // Browsers hide this header of another origin. The app's plugin sees it.
  await phone.page.route('**/sandbox/indexing/**', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, headers: { ...response.headers(), date: '' } });
  });
  await phone.page.clock.setSystemTime(Date.now() + error);
  await phone.page.reload();

  await openLink(phone, (await dapps.today(server.url)).uri);
  await windTo(phone, 'Your device’s clock is wrong', 1000);
  await tap(phone, 'OK');
  await openPassport(phone, { link: sandbox.services.oneToMany.link('mainnet') });
  await see(phone, 'Alba High');
});
