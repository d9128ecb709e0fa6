import { bytesToHex } from 'viem';
import { mnemonicToAccount } from 'viem/accounts';
import { expect } from 'vitest';
import { journey } from './journey.ts';

const passphrase = 'open-sesame-71';
const link = `https://mainnet.localhost/12,${passphrase}`;
const pin = '4711';

/** The ways in which a text may stand in another. */
const formsOf = (secret: string): string[] => [
  secret,
  encodeURIComponent(secret),
  Buffer.from(secret).toString('base64').replace(/=+$/, ''),
  Buffer.from(secret).toString('hex'),
];

journey('a secret is where it belongs, and nowhere else', async ({ openWallet, sandbox }) => {
  const referringParams = { '+clicked_branch_link': true, deeplink: link };
  const phone = await openWallet('android', {
    plugins: { BranchDeepLinks: { getLatestReferringParams: () => ({ referringParams }) } },
  });
  const { page, memory } = phone;
  const sent: string[] = [];
  const logged: string[] = [];
  page.on('request', (request) => {
    sent.push([request.url(), request.postData(), JSON.stringify(request.headers())].join('\n'));
  });
  page.on('console', (message) => logged.push(message.text()));
  const follow = (path: string): Promise<void> =>
    page.evaluate((path) => {
      history.pushState(null, '', path);
      dispatchEvent(new PopStateEvent('popstate'));
    }, path);

  // A PIN is chosen, a page opened whose address holds a passphrase, and there something breaks.
  await page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
  await follow('/backup-words');
  for (const digit of pin + pin) await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByText(/^#12 /).waitFor();
  await follow(`/tab/brand-list/product-detail/mainnet/12/${passphrase}/proof`);
  await page.getByRole('heading', { name: 'ProductDetailPage' }).waitFor();
  await page.evaluate((link) => {
    setTimeout(() => {
      throw new Error(`Could not open ${link}`);
    });
  }, link);
  const { analytics, errors } = sandbox.services;
  await expect
    .poll(() => errors.reports, { timeout: 10_000 })
    .toMatchObject([{ release: '2.316.0', environment: 'prod', tags: { name: 'NorelleWallet', hasPinCode: true } }]);
  await expect
    .poll(() => analytics.events.map((event) => event.event_type), { timeout: 10_000 })
    .toContain('deeplink_branchio');

  const kept = [...memory.secrets.values()].join('\n');
  const phrase = /[a-z]+( [a-z]+){11}/.exec(kept)![0];
  const privateKey = bytesToHex(mnemonicToAccount(phrase).getHdKey().privateKey!).slice(2);
  expect(kept).toContain(pin);

  const places = {
    requests: sent.join('\n'),
    console: logged.filter((line) => !line.includes('Could not open')).join('\n'),
    preferences: JSON.stringify([...memory.preferences]),
    'local storage': await page.evaluate(() => JSON.stringify(localStorage)),
    cookies: JSON.stringify(await page.context().cookies()),
  };
  const secrets = {
    phrase: formsOf(phrase),
    'private key': [...formsOf(privateKey), Buffer.from(privateKey, 'hex').toString('base64')],
    passphrase: formsOf(passphrase),
    PIN: [`"${pin}"`, `=${pin}`, ...formsOf(pin).slice(2)], // four digits alone are found in many numbers
  };
  const leaks = Object.entries(places).flatMap(([place, text]) =>
    Object.entries(secrets).flatMap(([secret, forms]) =>
      forms.some((form) => text.includes(form)) ? [`${secret} in ${place}`] : [],
    ),
  );
  expect(leaks).toEqual([]);
});
