import { expect } from 'vitest';
import { holdCode } from './chunks.ts';
import { dapps } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { chooseFromMenu, openOwnBag } from './passport.ts';
import {
  keepToasts,
  loaderGone,
  openDeveloperTools,
  pathOf,
  pressBackKey,
  see,
  tap,
  typeLink,
  unlock,
  walletOn,
} from './wallet.ts';

journey('The back key ends a wait, closes a dialog, goes back and leaves the app', async ({ openWallet }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  const pressBack = () => pressBackKey(phone);
  const path = () => pathOf(phone);
  await unlock(phone, '/home-import');
  const signIn = phone.plugins['SocialLogin']!;
  const { login } = signIn;
  signIn['login'] = () => new Promise(() => undefined); // the user has left the sign-in
  await tap(phone, 'Import my backup');
  await page.locator('app-loader .shown').waitFor();
  await pressBack();
  await page.locator('app-loader .shown').waitFor({ state: 'detached', timeout: 3000 });
  signIn['login'] = login!;
  await tap(phone, 'Import my backup');
  await page.getByRole('dialog').waitFor();

  await pressBack();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(path()).toBe('/home-import');
  await pressBack();
  await expect.poll(path).toBe('/tab/brand-list');
  await see(phone, 'Your collection'); // the browser's URL changes before the router's
  expect(phone.calls.map(({ method }) => method)).not.toContain('minimizeApp');
  await pressBack();
  await expect.poll(() => phone.calls.map(({ method }) => method)).toContain('minimizeApp');
});

journey(
  'The back key closes a dialog also while a toast is shown, but not before a transaction has ended',
  async ({ openWallet, sandbox }) => {
    const { phone } = await openOwnBag(openWallet, sandbox);
    await keepToasts(phone);
    await chooseFromMenu(phone, 'Declare missing');
    const { front } = await sandbox.chain('mainnet');
    let refuse!: () => void;
    const refusal = new Promise<void>((resolve) => (refuse = resolve));
    front.fail('eth_sendRawTransaction', async () => {
      await refusal;
      throw new Error('refused');
    });
    await phone.page.getByRole('switch').click();
    await see(phone, 'Validating blockchain transaction');
    await pressBackKey(phone);
    expect(await phone.page.locator('ion-modal').count()).toBe(1);
    refuse();
    await see(phone, 'An error occured');
    await loaderGone(phone);

    await pressBackKey(phone);
    await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
    await see(phone, 'You are the owner');
  },
);

journey('The back key leaves a passport that is being read', async ({ openWallet, sandbox }) => {
  const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
  sandbox.services.issuer.fail('certificate.read', 'silent');
  const phone = await openWallet('android');
  await walletOn(phone);
  await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
  await phone.page.locator('app-product-detail').waitFor();
  await phone.page.locator('app-loader .shown').waitFor();

  await pressBackKey(phone);
  await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
  await loaderGone(phone);
});

journey.for(lookNames)('The back key gives up reading the history (%s)', async (look, { openWallet, sandbox }) => {
  // Silent from the start, since an open passport reads its history before the user asks for it.
  sandbox.services.indexing.fail('/:chainId/contract/:address/:event', ({ params }) =>
    params['event'] === 'Transfer' ? new Promise(() => undefined) : [],
  );
  const { phone } = await openOwnBag(openWallet, sandbox, { flips: looks[look].flips });
  await holdCode(phone, '`app-history-modal`'); // of the redesigned look
  await tap(phone, /^History/);
  await phone.page.locator('app-loader .shown').waitFor();

  await pressBackKey(phone);
  await phone.page.locator('app-loader .shown').waitFor({ state: 'detached', timeout: 3000 });
  await see(phone, 'You are the owner');
});

journey('The back key leaves open what another tab shows', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
  const phone = await openWallet('android', { owner });
  const openTab = async (name: string, path: string): Promise<void> => {
    await phone.page.getByRole('tab', { name }).click();
    await expect.poll(() => pathOf(phone)).toContain(path);
  };
  await openTab('Settings', '/tab/setting');
  await openTab('Notif', '/tab/noti');
  await openTab('NFT', '/tab/brand-list');
  await phone.page.locator('button.card').click();
  await see(phone, 'You are the owner');
  await openTab('Settings', '/tab/setting');
  await openTab('Notif', '/tab/noti');

  await pressBackKey(phone);
  await see(phone, 'Security');
  await openTab('NFT', '/tab/brand-list');
  await see(phone, 'You are the owner');
});

journey('The back key refuses what an app asks', async ({ openWallet, server }) => {
  const phone = await openWallet('android');
  const dapp = await dapps.version1(server.url);
  await typeLink(phone, dapp.uri);
  await see(phone, 'Wallet Connect compatible');

  await pressBackKey(phone);
  await expect(dapp.session).rejects.toBeDefined();
});

journey('The back key closes the captcha’s question, and ends the link behind it', async ({ openWallet, sandbox }) => {
  const { dispatcher, tokens } = sandbox.services;
  const certificate = await (await sandbox.brand('mainnet')).mint();
  const phone = await openWallet('android');
  const { page } = phone;
  const link = dispatcher.linkTo(certificate.link);
  const question = page.getByRole('dialog', { name: 'Please check the box below' });
  const pictures = page.getByText('Select all images');
  await openDeveloperTools(phone);
  const askForPictures = async (): Promise<void> => {
    tokens.askForCheckbox();
    const field = page.getByRole('textbox', { name: 'Deeplink' });
    await field.fill(link);
    await field.press('Enter');
    await question.getByRole('checkbox').click();
    await pictures.waitFor();
  };

  await askForPictures();
  await keepToasts(phone);
  const path = pathOf(phone);
  await pressBackKey(phone);
  for (const shown of [pictures, question]) await shown.waitFor({ state: 'hidden' });
  await loaderGone(phone);
  expect(pathOf(phone)).toBe(path);

  await askForPictures();
  await tap(phone, 'Verify');
  await page.waitForURL(`**/${certificate.id}/**`);
  expect(await page.locator('ion-toast').count(), 'The user is told of no failure').toBe(0);
});
