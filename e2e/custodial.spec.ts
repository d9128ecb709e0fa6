/*
 * Follows a partner's links into the wallet: one kind connects the wallet with a customer's
 * account, the other replaces the phone's wallet by that of the account, and a test page decrypts
 * a phrase from its address. The journeys open a wallet, follow a link, and look at the page, the
 * phrase on the phone and the requests that the custodial and partner services recorded. An empty
 * record shows that nothing was sent before the user agreed. The local openLink takes a path and
 * unlocks the app, while tapLink takes a whole link and leaves the PIN to the journey.
 */
import { deployment } from '@zerlin/deployment';
import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { constants, createPrivateKey, createPublicKey, publicEncrypt } from 'node:crypto';
import { describe, expect } from 'vitest';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import { openPassport } from './passport.ts';
import {
  enterPin,
  longPhrase,
  openLink as tapLink,
  openedAddresses,
  otherPhrase,
  otherWallet,
  pathOf,
  phraseOn,
  pressBackKey,
  tap,
  unlock,
  walletOn,
} from './wallet.ts';

const partner = 'https://partner.localhost';

/**
 * URLSearchParams escapes the values, so a callback with a query of its own stays one parameter:
 * its ?a=1 travels as %3Fa%3D1 and can't be taken for a part of the link.
 */
const openLink = (phone: Phone, path: string, parameters: Record<string, string>): Promise<void> =>
  unlock(phone, `${path}?${new URLSearchParams(parameters)}`);

/** Forwards the page's requests for the partner's host to the sandbox. */
const connectPartner = ({ page }: Phone, sandbox: Sandbox): Promise<unknown> =>
  page.context().route(`${partner}/**`, async (route) => {
    // A request for /callback?a=1 on the partner's host goes to /sandbox/partner/callback?a=1 on
    // the sandbox. The test fetches it and hands the response back, so the page still believes it
    // talks to the partner's host.
    const url = route.request().url().replace(partner, `${sandbox.url}/sandbox/partner`);
    await route.fulfill({ response: await route.fetch({ url }) });
  });

describe('A partner’s link connects the wallet with an account', () => {
  journey('when the user agrees, and calls the partner’s callback', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const { page } = phone;
    const { custodial, partner: partnerServer } = sandbox.services;
    await connectPartner(phone, sandbox);
    // The text has 18 characters, so the answer has 18 × 12,000 = 216,000 bytes. The callback
    // still counts as a success, whatever the length of the page it answers with.
    partnerServer.fail('/callback', () => 'A page of 200 kB. '.repeat(12_000));
    const link = {
      jwt: custodial.addCustomer(),
      address: owner.address.toLowerCase(),
      callback: `${partner}/callback?a=1`,
      redirect: `${partner}/account`,
      certificateId: '12',
    };

    await openLink(phone, '/export-mnemonic', link);
    await page.getByText('This action will connect your Zerlin Wallet').waitFor();
    // Opening the link may only ask the user. The service must hear nothing until the button is
    // pressed.
    expect(custodial.asked()).toEqual([]);

    await page.getByRole('button', { name: 'Connect my wallet' }).click();
    await page.getByText('Congratulations!').waitFor();
    expect(custodial.phraseOf(link.jwt)).toBe(owner.phrase);
    const [told] = partnerServer.asked();
    // The callback gets the link's parameters twice, in the body and in the query. In the query
    // they join the a=1 that the callback already had, which must survive.
    expect(told!.body).toEqual(link);
    expect(Object.fromEntries(told!.query)).toEqual({ a: '1', ...link });
    expect(new URL(page.url()).searchParams.get('stepNumber')).toBe('1');

    await page.getByRole('button', { name: 'Go back to Corvanne' }).click();
    // The redirect address gains one parameter, a token that may not be empty. The pattern ends
    // after it, so nothing else from the link may be appended.
    const account = /^https:\/\/partner\.localhost\/account\?zerlinAccessToken=[^&]+$/;
    await expect.poll(() => openedAddresses(phone)).toEqual([expect.stringMatching(account)]);
    expect(phone.errors).toEqual([]);
  });

  journey('and ignores the link’s step, and a foreign callback or redirect', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('iphone', { owner });
    const { page } = phone;
    const asked: string[] = [];
    // Listening starts before the link is opened, so that a request made while the page loads is
    // recorded too.
    page.on('request', (request) => asked.push(request.url()));

    // This host begins with the partner's complete address, so a comparison of the first
    // characters alone would accept it. The whole host has to be compared.
    const evil = 'https://partner.localhost.evil.example';
    const jwt = sandbox.services.custodial.addCustomer();
    const link = { jwt, address: owner.address, callback: evil, redirect: evil, stepNumber: '1' };
    await openLink(phone, '/export-mnemonic', link);
    await page.getByRole('button', { name: 'Connect my wallet' }).waitFor();
    // The first link claimed step 1, and this one writes it as 01, another string for the same
    // number. Neither may skip the question, so the connect button must be there after both.
    await phone.follow(`/export-mnemonic?${new URLSearchParams({ ...link, stepNumber: '01' })}`);
    await page.getByRole('button', { name: 'Connect my wallet' }).click();
    await page.getByRole('button', { name: 'Go back to Corvanne' }).click();

    // Without an accepted redirect the button leads to the wallet's own start tab, and no outside
    // address is opened.
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    expect(asked.filter((url) => url.startsWith(evil))).toEqual([]);
    expect(openedAddresses(phone)).toEqual([]);
  });

  journey('but not without this wallet’s address, even after a valid link', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const { page } = phone;
    const { custodial } = sandbox.services;
    // A valid link comes first and the page is left open, so an address remembered from it would
    // be there to be used by mistake for the next link, which has none.
    await openLink(phone, '/export-mnemonic', { jwt: custodial.addCustomer(), address: owner.address });
    await page.getByRole('button', { name: 'Connect my wallet' }).waitFor();

    await phone.follow(`/export-mnemonic?jwt=${custodial.addCustomer()}`);
    await page.getByText('This wallet is not the one linked to your Corvanne Account.').waitFor();
    // Hidden elements count as well, so zero means that the button is absent and not merely
    // covered by the message.
    expect(await page.getByRole('button', { name: 'Connect my wallet', includeHidden: true }).count()).toBe(0);
    await pressBackKey(phone);

    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    expect(custodial.asked()).toEqual([]);
  });

  // What the user reads depends on how much may have happened. After a 401 the wallet was refused,
  // a 500 leaves open whether the service has it, and a failing callback comes when the wallet is
  // already connected, so the message must still say so.
  journey.for<[string, RegExp, (sandbox: Sandbox) => void]>([
    [
      'the service refuses',
      /^An error occured. Please try again later or contact customer support.$/,
      ({ services }) => services.custodial.fail('/v1/:network/wallet/create', 401),
    ],
    [
      'the service may have the wallet',
      /^Your Corvanne Account may have access to your wallet now/,
      ({ services }) => services.custodial.fail('/v1/:network/wallet/create', 500),
    ],
    [
      'only the partner’s callback fails',
      /^Your wallet is connected/,
      ({ services }) => services.partner.fail('/callback', 500),
    ],
  ])('and says so when %s', async ([, message, fail], { openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const { page } = phone;
    await connectPartner(phone, sandbox);
    fail(sandbox);
    const jwt = sandbox.services.custodial.addCustomer();
    await openLink(phone, '/export-mnemonic', { jwt, address: owner.address, callback: `${partner}/callback` });
    await page.getByRole('button', { name: 'Connect my wallet' }).click();

    await page.getByText(message).waitFor();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
  });
});

describe('A partner’s link brings the wallet of an account', () => {
  const path = '/import-custodial-mnemonic';

  journey('in place of the one on the phone', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const { page } = phone;
    const { custodial } = sandbox.services;
    await openLink(phone, path, { jwt: custodial.addCustomer(otherPhrase) });
    await page.getByText('This action will replace your current mnemonic').waitFor();
    expect(custodial.asked()).toEqual([]);

    await page.getByRole('button', { name: 'Import' }).click();
    await page.getByText('Your new mnemonic has been successfully imported.').waitFor();
    await page.getByRole('button', { name: 'OK' }).click();

    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    expect([phraseOn(phone), await walletOn(phone)]).toEqual([otherPhrase, otherWallet]);
    // The phone sends a public key, with which the service encrypts the phrase. Its modulus has
    // 4096 bits, or 512 bytes, which take 683 characters of base64url without padding. As toEqual
    // permits no other members, a private part of the key in the body would fail here.
    expect(custodial.asked()[0]!.body).toEqual({
      pubKey: {
        ...{ kty: 'RSA', alg: 'RSA-OAEP-256', ext: true, key_ops: ['encrypt'], e: 'AQAB' },
        n: expect.stringMatching(/^[\w-]{683}$/) as string, // 4096 bits
      },
    });
    await phone.follow('/home-backup');
    await page.getByRole('button', { name: 'Start back up manually' }).waitFor(); // the other wallet has no backup
    expect(phone.errors).toEqual([]);
  });

  // Tokens are put in as they are, without escaping, and the result is a whole link on the
  // partner's host, as tapLink needs it.
  const linkWith = (jwt: string): string => `${partner}${path}?jwt=${jwt}`;

  /** Generates no key pair until the returned function is called. */
  const holdKeys = async ({ page }: Phone): Promise<() => Promise<void>> => {
    // The page's generateKey is replaced by one that first waits for a promise. It is bound
    // because the browser's method throws when called without its own object. The function that
    // ends the wait can't be copied out of the page, so the test keeps a handle to it and calls it
    // there. A reload would undo the replacement, so the page must stay loaded.
    const goOn = await page.evaluateHandle(() => {
      const { subtle } = crypto;
      const generate = subtle.generateKey.bind(subtle) as (...options: unknown[]) => Promise<CryptoKeyPair>;
      let goOn!: () => void;
      const held = new Promise<void>((resolve) => (goOn = resolve));
      Object.assign(subtle, { generateKey: (...options: unknown[]) => held.then(() => generate(...options)) });
      return goOn;
    });
    return () => goOn.evaluate((goOn) => goOn());
  };

  journey.for(['the PIN', 'the question'])(
    'and it is that of the newer link, though %s of an older one is still open',
    async (open, { openWallet, sandbox }) => {
      const { custodial } = sandbox.services;
      const phone = await openWallet('android', { owner: newOwner('4711') });
      const { page } = phone;
      const question = page.getByRole('alertdialog');
      // This token belongs to no customer. It only has to bring the app to its PIN, or on to the
      // question, before the newer link arrives.
      await tapLink(phone, linkWith('too.old.already'));
      await page.locator('app-auth').waitFor();
      if (open === 'the question') {
        await enterPin(phone);
        await question.waitFor();
      }
      // The page generates its keys before it asks. Holding them keeps the newer question from
      // opening, so the test can see the older one go and the loader appear in between.
      const goOn = await holdKeys(phone);
      const jwt = custodial.addCustomer(otherPhrase);
      await tapLink(phone, linkWith(jwt));
      // One entry of the PIN must be enough for both links, and it must lead to the newer one.
      if (open === 'the PIN') await enterPin(phone);

      await page.waitForURL(`**${path}?jwt=${jwt}`);
      await question.waitFor({ state: 'detached' });
      await page.locator('app-loader .shown').waitFor();
      await goOn();
      await tap(phone, 'Import');
      await page.getByText('successfully imported').waitFor();
      expect(phraseOn(phone)).toBe(otherPhrase);
      // Exactly one request, with the newer token: the older link never got as far as the service.
      expect(custodial.asked().map(({ headers }) => headers.authorization)).toEqual([`Bearer ${jwt}`]);
    },
  );

  journey.for<[string, boolean]>([
    ['the same link changes nothing', false],
    ['a newer one is asked about after it', true],
  ])('and an import that was agreed to is finished: %s', async ([, isNewer], { openWallet, sandbox }) => {
    const phone = await openWallet('android', { owner: newOwner() });
    const { page } = phone;
    const { custodial } = sandbox.services;
    let answer!: () => void;
    // The service holds back its answer until the test calls answer. The promise's function runs
    // at once, so answer is set before anything can use it.
    custodial.fail('*', { late: new Promise<void>((resolve) => (answer = resolve)) });
    const jwt = custodial.addCustomer(otherPhrase);
    await openLink(phone, path, { jwt });
    await tap(phone, 'Import');
    // The second link may come only after the request has arrived. Any sooner, the import would
    // not yet be under way, and the journey would test something else.
    await expect.poll(() => custodial.asked().length).toBe(1);

    await tapLink(phone, linkWith(isNewer ? custodial.addCustomer(longPhrase) : jwt));
    await page.waitForTimeout(500); // time for a question that must not open yet
    answer();
    await page.getByText('successfully imported').waitFor();
    // Even with a newer link waiting, the phrase is that of the first one, whose import the user
    // had agreed to.
    expect(phraseOn(phone)).toBe(otherPhrase);
    await tap(phone, 'OK');

    if (isNewer) {
      await page.getByText('This action will replace your current mnemonic').waitFor();
      await tap(phone, 'Cancel');
    }
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    // The count stays at one in both cases: the repeated link starts no second import, and the
    // newer one was cancelled before it asked the service.
    expect(custodial.asked().length).toBe(1);
  });

  journey('only if the user wants it', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone', { owner: newOwner() });
    const { page } = phone;
    const { custodial, indexing } = sandbox.services;
    const jwt = custodial.addCustomer(otherPhrase);
    await openLink(phone, path, { jwt });
    const dialog = page.getByRole('alertdialog');
    await dialog.waitFor();
    // A tap beside the dialog and the Escape key must not dismiss it. Were it gone, the Cancel
    // button below would not be found.
    await page.touchscreen.tap(10, 10);
    await page.keyboard.press('Escape');

    indexing.fail('*', 'silent'); // the collection takes seconds to open
    await dialog.getByRole('button', { name: 'Cancel' }).click();
    await dialog.waitFor({ state: 'detached' });
    // The same link arrives again while the app is still on its way to the collection. The
    // question has to open anew, and its Cancel must lead out as the first one did.
    await tapLink(phone, linkWith(jwt));
    await dialog.getByRole('button', { name: 'Cancel' }).click();
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    await dialog.waitFor({ state: 'detached' });
    expect(custodial.asked()).toEqual([]);
  });

  journey('unless a link leads the user elsewhere, where they stay', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { owner: newOwner() });
    const { custodial } = sandbox.services;
    await openLink(phone, path, { jwt: custodial.addCustomer(otherPhrase) });
    const question = phone.page.getByRole('alertdialog');
    await question.waitFor();

    // A certificate's link takes over while the question is open. The question must close by
    // itself, without an answer, and count as a refusal.
    await openPassport(phone, await (await sandbox.brand('mainnet')).mint());
    await question.waitFor({ state: 'detached' });
    await tap(phone, 'Authentic');
    await phone.page.locator('app-product-cert-verified').waitFor();
    // The back key closes the modal and nothing more. The user stays on the certificate, and the
    // abandoned import must not move them to another page.
    await pressBackKey(phone);
    await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
    expect(pathOf(phone)).toContain('/product-detail/');
    expect(custodial.asked()).toEqual([]);
  });

  journey('but not over certificates that would be lost, unless the user insists', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    // The extra warning needs both conditions, a certificate in the wallet and no backup of its
    // phrase, so the mint comes before the phone is opened.
    await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('android', { ...noBackup, owner });
    const { page } = phone;
    await page.getByRole('button', { name: 'Backup later' }).click();
    const { custodial } = sandbox.services;
    const jwt = custodial.addCustomer(otherPhrase);

    await openLink(phone, path, { jwt });
    await page.getByRole('button', { name: 'Import' }).click();
    await page.getByText('your NFT will be lost forever').waitFor();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await expect.poll(() => pathOf(phone)).toContain('/tab/brand-list/brand-product-list/');
    expect(custodial.asked()).toEqual([]);
    expect(phraseOn(phone)).toBe(owner.phrase);

    // The same token serves again, since the first attempt ended before any request was made. This
    // time the user confirms both questions, and the phrase is replaced.
    await phone.follow(`${path}?jwt=${jwt}`);
    await page.getByRole('button', { name: 'Import' }).click();
    await page.getByRole('button', { name: 'I know what I am doing' }).click();
    await page.getByText('successfully imported').waitFor();
    expect(phraseOn(phone)).toBe(otherPhrase);
  });

  journey('and leaves everything as it was without a token', async ({ openWallet }) => {
    const phone = await openWallet('android', { owner: newOwner() });
    await openLink(phone, path, {});
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    // The missing token is reported as the one error of the journey, while the user simply lands
    // on the start tab.
    await expect.poll(() => phone.errors).toEqual([expect.stringContaining('No jwt')]);
  });

  // The cases break the import at successive steps: no cipher in the answer, a cipher that the
  // page's key doesn't open, and a text that decrypts but is no recovery phrase. The last needs no
  // failing service, because the customer's stored text causes the error, so its function is left
  // out.
  journey.for<[string, string | undefined, ((sandbox: Sandbox) => void)?]>([
    ['the service answers without a wallet', '', ({ services }) => services.custodial.fail('*', () => ({ error: 1 }))],
    [
      'it is encrypted for somebody else',
      '',
      ({ services }) => services.custodial.fail('*', () => ({ cipher: 'YWJj' })),
    ],
    ['it has no recovery phrase', 'twelve words that are none'],
  ])('and leaves everything as it was when %s', async ([, sent, fail], { openWallet, sandbox }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const { page } = phone;
    await openLink(phone, path, { jwt: sandbox.services.custodial.addCustomer(sent) });
    // Setting the failure after the link was opened is early enough, because the service is asked
    // only once the user has pressed Import.
    fail?.(sandbox);

    await page.getByRole('button', { name: 'Import' }).click();
    await page.getByText('An error occurred while importing your mnemonic.').waitFor();
    await pressBackKey(phone);
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    // The old phrase must outlast a failed import, so it may be overwritten only after the new one
    // has proved valid.
    expect(phraseOn(phone)).toBe(owner.phrase);
  });
});

describe('The test page of landing pages', () => {
  // The public key is derived from the deployment's private test key, so the two match by
  // construction. Only the hash of the OAEP padding varies between the cases.
  const encrypt = async (oaepHash: string): Promise<Buffer> => {
    const der = Buffer.from(await deployment.testMnemonicPrivateKey(), 'base64');
    const key = createPublicKey(createPrivateKey({ key: der, format: 'der', type: 'pkcs8' }));
    return publicEncrypt({ key, padding: constants.RSA_PKCS1_OAEP_PADDING, oaepHash }, Buffer.from(otherPhrase));
  };

  // OAEP can be undone only with the hash it was made with. The page reads sha512, so the same
  // phrase under the same key stays unreadable with sha256.
  journey.for<[string, string, boolean]>([
    ['shows what was encrypted for it', 'sha512', true],
    ['shows nothing that was encrypted in another way', 'sha256', false],
  ])('%s', async ([, oaepHash, isShown], { openWallet }) => {
    const mnemonic = (await encrypt(oaepHash)).toString('hex').toUpperCase();
    const phone = await openWallet('android', { owner: newOwner() });
    await openLink(phone, '/test/import-encrypted-mnemonic', { mnemonic });

    await phone.page.getByText('This page is here for testing purpose only').waitFor();
    // When nothing is to be shown, the error is the sign that decryption has ended. Without that
    // wait, a count of zero could merely mean that the page was not ready yet.
    if (isShown) await phone.page.getByRole('heading', { name: otherPhrase }).waitFor();
    else await expect.poll(() => phone.errors.length).toBe(1);
    expect(await phone.page.getByText(otherPhrase).count()).toBe(isShown ? 1 : 0);
  });
});
