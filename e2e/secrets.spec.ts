import { deployment } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { bytesToHex, toHex } from 'viem';
import { mnemonicToAccount } from 'viem/accounts';
import { expect } from 'vitest';
import { dapps, press } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { ask, openExchange } from './exchange.ts';
import { journey } from './journey.ts';
import { looks } from './looks.ts';
import { chooseFromMenu, openOwnBag, openPassport, skipTour, slideToClaim } from './passport.ts';
import {
  enterPin,
  enterWords,
  openedAddresses,
  openLink,
  openOlderScanner,
  openScanner,
  openSettings,
  otherPhrase,
  otherWallet,
  phraseOn,
  see,
  startPinChange,
  tap,
  typeLink,
  walletOn,
} from './wallet.ts';

const passphrase = 'open-sesame-71';
const link = `https://mainnet.localhost/12,${passphrase}`;
const pin = '4711';
const formerPin = '0815';

/** The encodings in which a secret could leak. */
const encodingsOf = (secret: string): string[] => [
  secret,
  encodeURIComponent(secret),
  Buffer.from(secret).toString('base64').replace(/=+$/, ''),
  Buffer.from(secret).toString('hex'),
];

journey('no secret leaks into requests, the console or unprotected storage', async ({ openWallet, sandbox }) => {
  const referringParams = { '+clicked_branch_link': true, deeplink: link };
  const phone = await openWallet('android', {
    plugins: { BranchDeepLinks: { getLatestReferringParams: () => ({ referringParams }) } },
  });
  const { page, memory } = phone;
  const sent: string[] = [];
  const logged: string[] = [];
  page.on('request', (request) => {
    if (request.url().startsWith(`${new URL(page.url()).origin}/sandbox/custodial/`)) return; // may receive the phrase
    sent.push([request.url(), request.postData(), JSON.stringify(request.headers())].join('\n'));
  });
  page.on('console', (message) => logged.push(message.text()));

  // Choose a PIN and change it, then open a page whose URL holds a passphrase.
  await page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
  await openSettings(phone);
  await tap(phone, 'Change pin code');
  await enterPin(phone, formerPin + formerPin);
  await page.locator('app-auth').waitFor({ state: 'detached' });
  await startPinChange(phone, formerPin);
  await enterPin(phone, pin + pin);
  await page.locator('app-auth').waitFor({ state: 'detached' });
  await phone.follow('/backup-words');
  await enterPin(phone, pin);
  await page.getByText(/^#12 /).waitFor();
  await phone.follow(`/tab/brand-list/product-detail/mainnet/12/${passphrase}/proof`);
  await page.getByRole('heading', { name: 'This NFT does not exist' }).waitFor();

  // Back the wallet up to the cloud, then replace it by importing another phrase.
  const formerPhrases = [phraseOn(phone)];
  await phone.follow('/home-backup');
  await page.getByRole('button', { name: 'Activate back up' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await phone.follow('/backup-import');
  await enterWords(phone, otherPhrase);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Confirm Import' }).click();
  await expect.poll(() => phraseOn(phone)).not.toBe(formerPhrases[0]);
  await page.waitForURL('**/tab/brand-list');

  // Scan a phrase with a typo, which must not be taken for a link, then import the right one by its QR code.
  formerPhrases.push(phraseOn(phone));
  const scannedPhrase = 'letter advice cage absurd amount doctor acoustic avoid letter advice cage above';
  await phone.camera.hold(`${scannedPhrase}x`);
  await openScanner(phone);
  await page.getByText('This is not an Zerlin QR Code').waitFor();
  await phone.camera.hold(scannedPhrase);
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.waitForURL('**/tab/brand-list');
  expect(phraseOn(phone)).toBe(scannedPhrase);

  // Export the wallet to a partner account, then import another one from there.
  const { custodial } = sandbox.services;
  formerPhrases.push(phraseOn(phone));
  const tokens = [custodial.addCustomer(), custodial.addCustomer(`${'abandon '.repeat(11)}about`)];
  await phone.follow(`/export-mnemonic?jwt=${tokens[0]}&address=${await walletOn(phone)}`);
  await page.getByRole('button', { name: 'Connect my wallet' }).click();
  await page.getByText('Congratulations!').waitFor();
  await phone.follow(`/import-custodial-mnemonic?jwt=${tokens[1]}`);
  await page.getByRole('button', { name: 'Import' }).click();
  await page.getByText('successfully imported').waitFor();

  await page.evaluate((link) => {
    setTimeout(() => {
      throw new Error(`Could not open ${link}`);
    });
  }, link);
  const { analytics, errors } = sandbox.services;
  await expect
    .poll(() => errors.reports.filter((report) => JSON.stringify(report).includes('Could not open')))
    .toMatchObject([{ release: '2.316.0', environment: 'prod', tags: { name: 'NorelleWallet', hasPinCode: true } }]);
  await expect.poll(() => logged.join()).toContain('Could not open');
  await expect
    .poll(() => analytics.events.map((event) => event.event_type))
    .toEqual(
      expect.arrayContaining(['deeplink_branchio', 'scan_switchWallet_success', 'exportMnemonic_nextStep_button']),
    );

  const kept = [...memory.secrets.values()].join('\n');
  const phrase = /[a-z]+( [a-z]+){11}/.exec(kept)![0];
  const privateKey = bytesToHex(mnemonicToAccount(phrase).getHdKey().privateKey!).slice(2);
  expect(kept).toContain(pin);

  const places = {
    requests: sent.join('\n'),
    console: logged.join('\n'),
    preferences: JSON.stringify([...memory.preferences]),
    'local storage': await page.evaluate(() => JSON.stringify(localStorage)),
    cookies: JSON.stringify(await page.context().cookies()),
  };
  const secrets = {
    phrase: encodingsOf(phrase),
    'former phrase': formerPhrases.flatMap(encodingsOf),
    token: tokens.flatMap(encodingsOf),
    'private key': [...encodingsOf(privateKey), Buffer.from(privateKey, 'hex').toString('base64')],
    passphrase: encodingsOf(passphrase),
    // Four digits alone are found in many numbers.
    PIN: [formerPin, pin].flatMap((it) => [`"${it}"`, `=${it}`, ...encodingsOf(it).slice(2)]),
  };
  const leaks = Object.entries(places).flatMap(([place, text]) =>
    Object.entries(secrets).flatMap(([secret, forms]) =>
      forms.some((form) => text.includes(form)) ? [`${secret} in ${place}`] : [],
    ),
  );
  expect(leaks).toEqual([]);
});

/** Makes the wallet send an error report, which carries the requests, the navigations and the console before it. */
async function provokeReport({ page }: Phone, { services: { errors } }: Sandbox): Promise<void> {
  const message = `A later error of 0x${'a4'.repeat(20)}`;
  await page.evaluate((text) => void setTimeout(() => Promise.reject(new Error(text))), message);
  await expect.poll(() => JSON.stringify(errors.reports), { timeout: 20_000 }).toContain('A later error of 0x***');
}

const mistyped = otherPhrase.replace('sausage', 'sausege').split(' ');

type LinkTo = (certificate: Certificate, services: Sandbox['services']) => string;

journey.for<[string, LinkTo, typeof openLink?, string[]?]>([
  ['a link', ({ link }) => link],
  ['a link typed into the developer tools', ({ link }) => link, typeLink],
  ['a link with a wrong id', ({ passphrase }) => `https://mainnet.localhost/7e3,${passphrase}`],
  ['a redirect', ({ link }, { redirects }) => redirects.linkTo(link)],
  [
    'a redirect to a dead link',
    ({ passphrase }, { redirects }) => redirects.linkTo(`https://a.localhost/7,${passphrase}`),
  ],
  ['a dispatcher', ({ link }, { dispatcher }) => dispatcher.linkTo(link)],
  ["a partner's code", (certificate, services) => services['share/partnersLinks'].codeOf(certificate)],
  [
    'a product recognised in a photo',
    (certificate, services) => {
      services['share/zozidlink'].product = { certificateId: certificate.id, passphrase: certificate.passphrase };
      return certificate.link;
    },
    async (phone) => {
      await see(phone, 'nothing in your wallet');
      await openOlderScanner(phone);
      await tap(phone, 'Take the photo');
    },
    ['zozid'],
  ],
  ['a mistyped phrase', () => mistyped.join(' ')],
  ['a numbered phrase', () => mistyped.map((word, index) => `${index + 1}. ${word.toUpperCase()}`).join(',\n')],
])('no secret leaks on the way of %s', async ([, linkTo, open = openLink, flips], { openWallet, sandbox }) => {
  const certificate = await (await sandbox.brand('mainnet')).mint();
  const { analytics, errors } = sandbox.services;
  const phone = await openWallet('android', { flips });
  const { page } = phone;
  const sent: string[] = [];
  const logged: string[] = [];
  const tokens: string[] = [];
  page.on('console', (message) => logged.push(message.text()));
  page.on('request', (request) => {
    sent.push(request.url(), request.postData() ?? '');
    const { aat, authorization } = request.headers();
    const carried = [aat, authorization, new URL(request.url()).searchParams.get('zerlinAccessToken')];
    tokens.push(...carried.flatMap((token) => token?.split('.')[2] ?? [])); // the signature
  });

  const opened = linkTo(certificate, sandbox.services);
  await open(phone, opened);
  const outcome = page.locator('ion-toast').or(page.getByText('Meridian 36')).first();
  await outcome.waitFor();
  const shown = await page.locator('body').ariaSnapshot();
  await provokeReport(phone, sandbox);
  await expect
    .poll(() => JSON.stringify(analytics.events), { timeout: 20_000 })
    .toContain(open === openLink ? 'deeplink_branchio' : 'SCREEN_product-detail');

  const told = JSON.stringify([shown, logged, analytics.events, errors.reports]);
  const code = opened.split('/').at(-1)!; // that of a redirect or a dispatcher claims the product too
  expect([certificate.passphrase, code, ...tokens].filter((secret) => told.includes(secret))).toEqual([]);
  expect(told + sent.join()).not.toMatch(/sausege/i);
});

journey('no passphrase leaks from a claim that fails, and then succeeds', async ({ openWallet, sandbox }) => {
  const certificate = await (await sandbox.brand('mainnet')).mint();
  const { analytics, errors } = sandbox.services;
  const phone = await openWallet('android');
  const { page, memory } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  page.on('request', (request) =>
    told.push(request.url(), request.postData() ?? '', JSON.stringify(request.headers())),
  );
  await openPassport(phone, certificate);

  const mainnet = await sandbox.chain('mainnet');
  await mainnet.fund(await walletOn(phone));
  mainnet.front.fail('eth_sendRawTransaction', new Error('refused'), 2); // it is sent again once
  await slideToClaim(phone);
  await tap(phone, 'OK');
  await slideToClaim(phone);
  await see(phone, 'Congratulations!');
  await expect.poll(() => JSON.stringify(errors.reports)).toContain('The claim failed');
  await expect.poll(() => JSON.stringify(analytics.events)).toContain('onSwipeComplete_success');

  told.push(JSON.stringify([...memory.preferences]), await page.evaluate(() => JSON.stringify(localStorage)));
  const secrets = encodingsOf(certificate.passphrase);
  expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
});

journey.for(['legacy', 'redesigned'] as const)(
  'no passphrase leaks from a code that fails, and is then created and shared, in the %s look',
  async (look, { openWallet, sandbox }) => {
    const { analytics, errors } = sandbox.services;
    const { flips, showCode, sendLink } = looks[look];
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    const { page, memory } = phone;
    const told: string[] = [];
    page.on('console', (message) => told.push(message.text()));
    page.on('request', (request) => told.push(request.url(), request.postData() ?? ''));

    (await sandbox.chain('mainnet')).front.fail('eth_sendRawTransaction', new Error('refused'), 1);
    await showCode(phone, 'Transfer');
    await tap(phone, 'Try again');
    await tap(phone, sendLink);
    const shared = () => phone.calls.find(({ method }) => method === 'share')?.options as { url: string } | undefined;
    await expect.poll(shared).toBeDefined();
    await provokeReport(phone, sandbox);

    const passphrase = shared()!.url.split(',')[1]!;
    expect(passphrase).toMatch(/^[a-z0-9]{12}$/);
    told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
    told.push(await page.evaluate(() => JSON.stringify(localStorage)));
    const secrets = encodingsOf(passphrase);
    expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
  },
);

journey('no code of a badge leaks from a claim that fails, and then succeeds', async ({ openWallet, sandbox }) => {
  const { analytics, badges, errors } = sandbox.services;
  const { link, hash } = badges.claimLink();
  const phone = await openWallet('android');
  const { page, memory } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  page.on('request', (request) => {
    if (!request.url().includes('/sandbox/badges/')) told.push(request.url(), request.postData() ?? '');
  });
  await walletOn(phone);
  await openLink(phone, link);
  await see(phone, 'Slide to claim the NFT');

  badges.queueTime = 0;
  badges.fail('/actions/claim-qr', 500, 2);
  await slideToClaim(phone);
  await tap(phone, 'OK');
  await slideToClaim(phone);
  await see(phone, 'Congratulations!');
  await provokeReport(phone, sandbox);
  await expect.poll(() => JSON.stringify(analytics.events), { timeout: 20_000 }).toContain('CongratOnClaimModal');

  told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
  told.push(await page.evaluate(() => JSON.stringify(localStorage)));
  const [claim] = badges.asked('/actions/claim-qr').filter(({ method }) => method === 'POST');
  const secrets = [hash, (claim!.body as { secret: string }).secret];
  expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
});

journey('no passphrase leaks from the web edition, nor from a claim there', async ({ openWallet, sandbox }) => {
  const { brand, chain, services } = sandbox;
  const certificate = await (await brand('polygon')).mint();
  const polygon = await chain('polygon');
  polygon.fundingTime = 0;
  const phone = await openWallet('desktop', {
    host: 'polygon.localhost',
    path: '/assets/icon/favicon.svg',
    flips: ['landingClaimWithAddress'],
  });
  const { page } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  await page.goto(new URL(`/${certificate.id},${certificate.passphrase}`, page.url()).href);

  const field = page.getByRole('textbox', { name: 'enter your public key' });
  await field.fill(otherWallet);
  polygon.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
  await field.press('Enter');
  await tap(phone, 'OK');
  await field.press('Enter');
  await see(phone, 'Congratulations!');
  await provokeReport(phone, sandbox);
  await expect
    .poll(() => JSON.stringify(services.analytics.events))
    .toMatch(/landing_claim_with_address_error.*landing_claim_with_address_success/);

  told.push(JSON.stringify([services.analytics.events, services.errors.reports]));
  const secrets = encodingsOf(certificate.passphrase);
  expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
});

journey('no access token leaks on the way to a brand’s page', async ({ openWallet, sandbox }) => {
  const { analytics, errors } = sandbox.services;
  const repair = { type: 'repairLink', title: 'Have it repaired', url: 'https://brand.localhost/repair' };
  const { phone } = await openOwnBag(openWallet, sandbox, { links: [repair] });
  const { page, memory } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  phone.plugins['AppLauncher']!['openUrl'] = ({ url }: { url: string }) => {
    throw new Error(`No app opens ${url}`);
  };

  await chooseFromMenu(phone, repair.title);
  await see(phone, 'Oh noo');
  await provokeReport(phone, sandbox);

  const [address] = openedAddresses(phone);
  const signature = decodeURIComponent(address!).split('.').at(-1)!;
  expect(signature).toMatch(/^0x[0-9a-f]{130}$/);
  told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
  expect(told.filter((text) => text.includes(signature))).toEqual([]);
});

journey('nothing leaks that the exchange has had signed or kept', async ({ openWallet, sandbox }) => {
  const { analytics, errors } = sandbox.services;
  const phone = await openWallet('android', { flips: ['exchange'] });
  const { page, memory } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  await see(phone, 'nothing in your wallet');
  await openExchange(phone);

  const signature = await ask(phone, 'Sign', 'Message', 'Log me in');
  await ask(phone, 'Keep', 'Note', 'token-4711');
  await provokeReport(phone, sandbox);
  await expect.poll(() => JSON.stringify(analytics.events), { timeout: 20_000 }).toContain('SCREEN_exchange');

  expect(signature).toMatch(/^0x[0-9a-f]{130}$/);
  told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
  const secrets = [signature, 'Log me in', 'token-4711'];
  expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
});

journey.for(['today', 'version1'] as const)(
  'no key of a connected app leaks, nor what it has had signed: %s',
  async (library, { openWallet, sandbox, server }) => {
    const { analytics, errors } = sandbox.services;
    const owner = newOwner();
    const [phone, dapp] = await Promise.all([openWallet('android', { owner }), dapps[library](server.url)]);
    const { page, memory } = phone;
    const told: string[] = [];
    page.on('console', (message) => told.push(message.text()));
    page.on('request', (request) => told.push(request.url(), request.postData() ?? ''));

    // Analytics start late, and the restart would lose what is not sent by then.
    await expect.poll(() => analytics.events.length, { timeout: 20_000 }).toBeGreaterThan(0);
    await openLink(phone, dapp.uri);
    await press(phone, library === 'today' ? 'Authorise' : 'Connect');
    await dapp.session;
    await page.reload();
    const signing = dapp.request('personal_sign', [toHex('Log me in'), owner.address]);
    await press(phone, 'Sign');
    const signature = (await signing) as string;
    const refused = expect(dapp.request('eth_sign', [owner.address, toHex('Log me in')])).rejects.toBeDefined();
    await press(phone, 'Refuse');
    await refused;
    await provokeReport(phone, sandbox);
    await expect.poll(() => JSON.stringify(analytics.events), { timeout: 20_000 }).toContain('deeplink_native');

    const [, topic, key] = /^wc:([\w-]+)@.*[kK]ey=([0-9a-f]{64})/.exec(dapp.uri)!;
    told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
    const secrets = [topic!, key!, signature, 'Log me in', toHex('Log me in'), owner.phrase];
    expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
  },
);

journey('no key or authorization leaks on the way to the rooms', async ({ openWallet, sandbox }) => {
  const { analytics, errors } = sandbox.services;
  const room = { type: 'mivexLink', title: 'The club’s room', url: `${deployment.rooms.origins[0]}/app/rooms/7` };
  const { phone } = await openOwnBag(openWallet, sandbox, { links: [room] });
  const { page, memory } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  page.on('request', (request) => told.push(request.url(), request.postData() ?? ''));
  phone.plugins['AppLauncher']!['openUrl'] = ({ url }: { url: string }) => {
    throw new Error(`No app opens ${url}`);
  };

  await tap(phone, room.title);
  await enterPin(phone);
  await see(phone, 'Oh noo');
  await provokeReport(phone, sandbox);

  const handedOver = new URL(openedAddresses(phone)[0]!).searchParams;
  const key = memory.secrets.get('ZerlinKeyStore_mivex_proxyWalletPK')!;
  const [authorization] = JSON.parse(handedOver.get('mivex_authorizations')!) as [string];
  expect([key, authorization]).toEqual([handedOver.get('mivex_proxyWalletPK'), expect.stringMatching(/\.0x\w{130}$/)]);
  told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
  const secrets = [key.slice(2), authorization.split('.')[2]!];
  expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain(key.slice(2));
});

journey(
  'no access token leaks from the server of a shared link, which fails and then gives',
  async ({ openWallet, sandbox }) => {
    const { analytics, errors, oneToMany } = sandbox.services;
    const phone = await openWallet('android');
    const { page, memory } = phone;
    const told: string[] = [];
    page.on('console', (message) => told.push(message.text()));
    await skipTour(phone);

    oneToMany.fail('/read', 500, 1);
    await openLink(phone, oneToMany.link('mainnet'));
    await tap(phone, 'Try again');
    oneToMany.fail('/transfer', 500, 1);
    await slideToClaim(phone);
    await tap(phone, 'OK');
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');
    await provokeReport(phone, sandbox);
    await expect.poll(() => JSON.stringify(analytics.events)).toContain('onPendingSwipeComplete_success');

    const signatures = oneToMany.asked().map(({ query }) => query.get('zerlinAccessToken')!.split('.')[2]!);
    expect(signatures).toHaveLength(5);
    told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences]]));
    told.push(await page.evaluate(() => JSON.stringify(localStorage)));
    expect(told.filter((text) => signatures.some((signature) => text.includes(signature)))).toEqual([]);
  },
);

journey.for<[string, string]>([
  ['Prove', 'Prove'],
  ['Transfer', 'Send to the new owner'],
])('no passphrase leaks from the code of "%s"', async ([entry, share], { openWallet, sandbox }) => {
  const { analytics, errors } = sandbox.services;
  const { phone } = await openOwnBag(openWallet, sandbox);
  const { page, memory } = phone;
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  page.on('request', (request) => told.push(request.url(), request.postData() ?? ''));

  await chooseFromMenu(phone, entry);
  await page.locator('ion-modal').getByRole('button', { name: share }).click();
  await expect.poll(() => phone.calls.find(({ method }) => method === 'share')).toBeDefined();
  await provokeReport(phone, sandbox);
  await expect.poll(() => JSON.stringify(analytics.events), { timeout: 20_000 }).toMatch(/cert-share/);

  const { url } = phone.calls.find(({ method }) => method === 'share')!.options as { url: string };
  const secrets = encodingsOf(/,([a-z0-9]{12})$/.exec(url)![1]!);
  told.push(JSON.stringify([analytics.events, errors.reports, [...memory.preferences], [...memory.secrets]]));
  told.push(await page.evaluate(() => JSON.stringify(localStorage)));
  expect(told.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([]);
});
