import { press } from './dapps.ts';
import { journey } from './journey.ts';
import { typeLink, walletOn } from './wallet.ts';

// Both store the data of their clients at this origin.
journey('the sample app asks a wallet in the same browser for signatures', async ({ openWallet, server }) => {
  const phone = await openWallet('android');
  const app = await phone.page.context().newPage();
  await app.goto(`${server.url}/sandbox/dapp`);
  const ask = async (question: string, answer: string): Promise<void> => {
    await app.getByRole('button', { name: question }).click();
    await phone.page.bringToFront(); // a page behind another one hardly moves
    await press(phone, answer);
  };
  await app.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await app.getByRole('button', { name: 'Copy' }).click();
  const address = await app.evaluate(() => navigator.clipboard.readText());
  await phone.page.bringToFront();
  await typeLink(phone, address);
  await press(phone, 'Authorise');

  for (const question of ['Ask for a signature', 'Ask to sign typed data']) {
    await ask(question, 'Sign');
    await app.getByText(`Signed by ${await walletOn(phone)}`).waitFor();
  }
  await ask('Ask for a hundredth of a coin', 'Refuse');
  await app.getByText('Not done').waitFor();
});
