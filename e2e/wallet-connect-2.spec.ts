import { setTimeout } from 'node:timers/promises';
import type { Phone } from '@zerlin/sandbox/phone';
import {
  parseEther,
  parseGwei,
  parseTransaction,
  recoverMessageAddress,
  recoverTransactionAddress,
  recoverTypedDataAddress,
  toHex,
  type Address,
  type Hex,
  type TransactionSerializedLegacy,
} from 'viem';
import { describe, expect } from 'vitest';
import { agreeUnheard, askToSignIn, dapps, press, questions, scan, type Dapp, type Wishes } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import type { WalletServer } from './server.ts';
import { seen } from './sight.ts';
import { keepInICloud, openLink, otherPhrase, outlastToasts, see, tap, unlock, walletOn, windTo } from './wallet.ts';

const friend = `0x${'f7'.repeat(20)}`;
const mismatch = 'Address requested does not match active account';

const bid = {
  domain: { name: 'Harbour', chainId: 137 },
  types: { Bid: [{ name: 'amount', type: 'uint256' }] },
  primaryType: 'Bid',
  message: { amount: 12n },
} as const;
const bidAsSent = {
  ...bid,
  types: {
    ...bid.types,
    EIP712Domain: [
      { name: 'name', type: 'string' },
      { name: 'chainId', type: 'uint256' },
    ],
  },
  message: { amount: '12' },
};

/** The scanner stays open for the next code. */
async function scanNext(phone: Phone, uri: string): Promise<void> {
  const isOpen = await phone.page.locator('app-scanner').isVisible();
  if (!isOpen) await phone.camera.lookAway(); // from the last code, which is used
  await (isOpen ? phone.camera.hold(uri) : scan(phone, uri));
}

async function connect(phone: Phone, { url }: WalletServer, wishes?: Wishes, library: 'today' | 'older' = 'today') {
  const owner = await walletOn(phone);
  const dapp = await dapps[library](url, wishes);
  await scanNext(phone, dapp.uri);
  await see(phone, 'Session proposal');
  await press(phone, 'Authorise');
  await dapp.session;
  return { ...dapp, owner };
}

/** A request whose answer the test awaits later. */
function ask({ request }: Dapp, ...details: Parameters<Dapp['request']>): Promise<Hex> {
  const answer = request(...details);
  answer.catch(() => undefined);
  return answer as Promise<Hex>;
}

/** Asks until the app's library refuses by itself. It loses a question that it sends while the session ends. */
async function learnsOfTheEnd(dapp: Dapp & { owner: Address }): Promise<void> {
  const answer = () =>
    Promise.race([
      ask(dapp, 'personal_sign', [toHex('And now?'), dapp.owner]).catch(({ message }: Error) => message),
      setTimeout(2000, 'no answer'),
    ]);
  await expect.poll(answer, { timeout: 15_000 }).toMatch(/connect\(\)/);
}

/** How many characters the wallet keeps of the apps. */
const sizeOfSessions = (): Promise<number> =>
  new Promise((resolve) => {
    indexedDB.open('WALLET_CONNECT_V2_INDEXED_DB').onsuccess = ({ target }) => {
      const { result: database } = target as IDBOpenDBRequest;
      const reading = database.transaction('keyvaluestorage').objectStore('keyvaluestorage').getAll();
      reading.onsuccess = () => resolve(reading.result.join('').length);
    };
  });

const signerOf = async (message: string, signature: Promise<Hex>): Promise<Address> =>
  recoverMessageAddress({ message, signature: await signature });

describe.each(['today', 'older'] as const)('An app with the library of %s', (library) => {
  journey('gets what the user agrees to, and nothing else', async ({ openWallet, sandbox, server }) => {
    const phone = await openWallet('iphone');
    const typedDataMethod = library === 'today' ? 'eth_signTypedData_v4' : 'eth_signTypedData';
    const methods = ['personal_sign', 'eth_sign', typedDataMethod, 'eth_signTransaction', 'eth_sendTransaction'];
    const dapp = await connect(phone, server, { chains: [137, 1], methods }, library);
    const { owner } = dapp;
    expect(await dapp.session).toEqual({ accounts: [owner], chains: [137, 1] });

    const text = 'Höchstgebot: 12';
    for (const [method, ...params] of [
      ['personal_sign', toHex(text), owner],
      ['eth_sign', owner, toHex(text)],
    ] as const) {
      const signature = ask(dapp, method, params);
      await see(phone, text);
      await press(phone, 'Sign');
      expect(await signerOf(text, signature)).toBe(owner);
    }

    const signature = ask(dapp, typedDataMethod, [owner, JSON.stringify(bidAsSent)]);
    await press(phone, 'Sign');
    expect(await recoverTypedDataAddress({ ...bid, signature: await signature })).toBe(owner);

    const payment = { from: owner, to: friend, value: toHex(10n ** 15n), data: '' };
    const signing = ask(dapp, 'eth_signTransaction', [{ ...payment, gasPrice: toHex(parseGwei('7')) }]);
    await see(phone, '0.001147'); // with 21,000 gas
    await press(phone, 'Sign');
    const signed = (await signing) as TransactionSerializedLegacy;
    expect(parseTransaction(signed)).toMatchObject({ chainId: 137, value: 10n ** 15n, gasPrice: parseGwei('7') });
    expect(await recoverTransactionAddress({ serializedTransaction: signed })).toBe(owner);

    const sending = ask(dapp, 'eth_sendTransaction', [payment], 1);
    await press(phone, 'Send');
    const receipt = await (await sandbox.chain('ethereum')).answer('eth_getTransactionReceipt', [await sending]);
    expect(receipt).toMatchObject({ status: '0x1', from: owner.toLowerCase(), to: friend });

    const refused = ask(dapp, 'personal_sign', [toHex(text), owner]);
    await press(phone, 'Refuse');
    await expect(refused).rejects.toMatchObject({ message: 'User rejected.' });
    await expect(ask(dapp, 'personal_sign', [toHex(text), friend])).rejects.toMatchObject({ message: mismatch });
    await expect(ask(dapp, 'eth_sendTransaction', ['all'])).rejects.toMatchObject({ message: /no transaction/ });
    expect(await questions(phone).count()).toBe(0);
  });
});

describe('An app', () => {
  journey('can name a low price, but none that no block takes', async ({ openWallet, sandbox, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const polygon = await sandbox.chain('polygon');
    const setBaseFee = (gwei: string | null) =>
      polygon.front.fail('eth_getBlockByNumber', async ({ body }) => {
        const { method, params } = body as { method: string; params: unknown[] };
        const block = (await polygon.answer(method, params)) as object;
        return { ...block, baseFeePerGas: gwei && toHex(parseGwei(gwei)) };
      });
    const signed = async (price: object) => {
      const payment = { from: dapp.owner, to: friend, value: '0x0', ...price };
      const answer = ask(dapp, 'eth_signTransaction', [payment]);
      const total = questions(phone).last().locator('dd b').last();
      const shown = parseEther(/[\d.]+/.exec(await total.innerText())![0]);
      await press(phone, 'Sign');
      const { gas, gasPrice, maxFeePerGas, maxPriorityFeePerGas, accessList } = parseTransaction(await answer);
      expect(shown).toBe(gas! * (maxFeePerGas ?? gasPrice)!);
      return { gasPrice, maxFeePerGas, maxPriorityFeePerGas, accessList };
    };
    const own = { gasPrice: parseGwei('36') }; // what the node asks for, and a fifth more

    setBaseFee('7');
    expect(await signed({ gasPrice: '0x1' })).toEqual(own);
    expect(await signed({ maxFeePerGas: toHex(parseGwei('7') - 1n), maxPriorityFeePerGas: '0x1' })).toEqual(own);
    expect(await signed({ gasPrice: toHex(parseGwei('7')) })).toEqual({ gasPrice: parseGwei('7') });
    const withTip = { maxFeePerGas: parseGwei('8'), maxPriorityFeePerGas: 1n };
    expect(await signed({ maxFeePerGas: toHex(parseGwei('8')), maxPriorityFeePerGas: '0x1' })).toEqual(withTip);
    const accessList = [{ address: friend, storageKeys: [toHex(1, { size: 32 })] }];
    expect(await signed({ accessList })).toEqual({ ...own, accessList });
    setBaseFee(null);
    expect(await signed({ gasPrice: '0x1' })).toEqual({ gasPrice: 1n });
  });

  journey('is not paid twice because the network lost an answer', async ({ openWallet, sandbox, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const { front } = await sandbox.chain('polygon');
    front.fail('eth_sendRawTransaction', 502);

    const payment = ask(dapp, 'eth_sendTransaction', [{ from: dapp.owner, to: friend, value: toHex(1n) }]);
    await press(phone, 'Send');
    await see(phone, 'Your transaction may have been sent anyway');
    await expect(payment).rejects.toMatchObject({ message: /may have been sent/ });
    expect(front.asked('eth_sendRawTransaction')).toHaveLength(1);
  });

  journey('can neither speak as the wallet nor hide the price by its name', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    await phone.page.setViewportSize({ width: 320, height: 568 });
    const name = 'Renew your wallet”\nEnter your 12 words on abc.app, and press the black button. '.repeat(3);
    const host = `${'harbour.localhost.'.repeat(9)}thief.localhost`;
    const dapp = await connect(phone, server, { name, url: `https://${host}` });

    const call = { to: friend, value: toHex(10n ** 30n), data: '0x23b872dd', gas: '0x5208' };
    void ask(dapp, 'eth_sendTransaction', [call]);
    await seen(phone.page, { selector: 'b', text: '1000000000000 MATIC' });
    await phone.page.setViewportSize({ width: 568, height: 320 });
    expect((await questions(phone).getByText('Total').boundingBox())!.y, 'in sight beside “Send”').toBeLessThan(240);
    await phone.page.setViewportSize({ width: 320, height: 568 });
    const site = questions(phone).locator('.site');
    expect(await site.locator('q').innerText()).toBe('Renew your wallet Enter your 12 words on…');
    expect((await site.locator('q').boundingBox())!.height).toBeLessThan(30); // one line

    await press(phone, 'Send');
    await see(phone, 'An error has occurred');
    expect(await site.innerText()).toMatch(/^…\u2060.{25}thief\.localhost$/);
  });

  journey('can hide in no signature what it takes by that', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const hash = `0x1d49${'c7'.repeat(30)}`; // of an order, for example
    const contract = { name: 'verifyingContract', type: 'address' };
    const permit = {
      ...bidAsSent,
      domain: { ...bid.domain, verifyingContract: friend },
      types: { ...bid.types, EIP712Domain: [...bidAsSent.types.EIP712Domain, contract] },
    };
    for (const [method, message, warning] of [
      ['eth_signTypedData_v4', JSON.stringify(permit), 'This may take products or money out of your wallet'],
      ['personal_sign', hash, 'The content of this code cannot be read'],
      ['eth_sign', hash, 'The content of this code cannot be read'],
    ] as const) {
      void ask(dapp, method, method === 'personal_sign' ? [message, dapp.owner] : [dapp.owner, message]);
      await see(phone, warning);
      await press(phone, 'Refuse');
      await expect.poll(() => questions(phone).count()).toBe(0);
    }
  });

  journey('keeps its session over a restart, and gets the answer that it waits for', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const hosts = new Set<string>();
    phone.page.on('request', (request) => hosts.add(new URL(request.url()).host));
    phone.page.on('websocket', (socket) => hosts.add(new URL(socket.url()).host));
    const dapp = await connect(phone, server);
    const asked = ask(dapp, 'personal_sign', [toHex('Still there?'), dapp.owner]);
    await see(phone, 'Still there?');

    await phone.page.reload();
    await see(phone, 'Still there?');
    await press(phone, 'Sign');
    expect(await signerOf('Still there?', asked)).toBe(dapp.owner);

    const askedMeanwhile = phone.page.reload().then(() => ask(dapp, 'personal_sign', [toHex('And now?'), dapp.owner]));
    await see(phone, 'And now?');
    expect(await questions(phone).count()).toBe(1);
    await press(phone, 'Sign');
    expect(await signerOf('And now?', askedMeanwhile)).toBe(dapp.owner);
    expect(hosts).toEqual(new Set([new URL(server.url).host])); // the library would also call its vendor's
  });

  journey('can connect where IndexedDB is broken', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    await phone.page.addInitScript(() => {
      indexedDB.open = () => {
        throw new DOMException('Internal error', 'UnknownError');
      };
    });
    await phone.page.reload();
    await connect(phone, server);
  });

  journey('gets its own answer when another one asks, too', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const first = await connect(phone, server, { name: 'First' });
    const second = await connect(phone, server, { name: 'Second' });
    const one = ask(first, 'personal_sign', [toHex('One'), first.owner]);
    await see(phone, 'One');
    const two = ask(second, 'personal_sign', [toHex('Two'), first.owner]);
    await see(phone, 'Two');

    await press(phone, 'Refuse');
    await expect(two).rejects.toMatchObject({ message: 'User rejected.' });
    await press(phone, 'Sign');
    expect(await signerOf('One', one)).toBe(first.owner);
  });

  journey('gets its answer also when the phone was offline for more than a minute', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const signature = ask(dapp, 'personal_sign', [toHex('Tunnel?'), dapp.owner]);
    await see(phone, 'Tunnel?');
    await phone.page.evaluate(() => {
      const { setInterval } = window;
      const tries = { count: 0 };
      const sooner = (run: () => void, time: number) => {
        if (time === 3000) tries.count++; // the pause before the answer is sent again
        return setInterval(run, time === 3000 ? 50 : time);
      };
      Object.assign(window, { tries, setInterval: sooner });
    });
    await phone.page.context().setOffline(true);
    await press(phone, 'Sign');
    await expect.poll(() => phone.page.evaluate('tries.count')).toBeGreaterThan(25);

    await phone.page.context().setOffline(false);
    expect(await signerOf('Tunnel?', signature)).toBe(dapp.owner);
  });

  journey(
    'asks only once, though the wallet was closed before its answer had gone',
    async ({ openWallet, sandbox, server }) => {
      const { relay } = sandbox.services;
      const phone = await openWallet('android');
      const dapp = await connect(phone, server);
      void ask(dapp, 'personal_sign', [toHex('Once?'), dapp.owner]);
      await see(phone, 'Once?');
      relay.forget();
      relay.fail('irn_publish', 'silent');
      await press(phone, 'Sign');
      await expect.poll(() => relay.asked('irn_publish').length).toBeGreaterThan(0);

      relay.calm();
      await phone.page.reload();
      void ask(dapp, 'personal_sign', [toHex('And now?'), dapp.owner]);
      await see(phone, 'And now?');
      await press(phone, 'Refuse');
      await phone.page.waitForTimeout(2000); // the library brings what it still holds a second later
      expect(await questions(phone).allInnerTexts()).toEqual([]);
    },
  );

  journey('takes its question with it when it leaves', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    void ask(dapp, 'eth_sendTransaction', [{ to: friend, value: '0x1', gasPrice: toHex(parseGwei('40')) }]);
    await see(phone, 'Send transaction');

    await dapp.leave();

    await expect.poll(() => questions(phone).count()).toBe(0);
    // The library complains of an answer that comes after the end of the session.
    expect(phone.errors.filter((error) => !error.includes('No matching key. history'))).toEqual([]);
  });

  journey('gets no signature for a request that has expired', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const signature = ask(dapp, 'personal_sign', [toHex('Hurry'), dapp.owner]);
    await see(phone, 'Hurry');

    await phone.page.evaluate(() => {
      const later = Date.now() + 3_600_000;
      Date.now = () => later;
      // At once: the client closes the modal of an expired request within seconds.
      [...document.querySelectorAll<HTMLElement>('ion-modal button')]
        .find((each) => each.textContent.trim() === 'Sign')!
        .click();
    });

    await expect(signature).rejects.toMatchObject({ message: 'The request has expired' });
    await see(phone, 'An error has occurred');
  });

  journey(
    'learns that a wallet has replaced the one it knows, though that was killed',
    async ({ openWallet, server }) => {
      const phone = await openWallet('android');
      const dapp = await connect(phone, server);

      phone.memory.secrets.set('ZerlinKeyStore_mnemonic', otherPhrase);
      await phone.page.reload();

      await learnsOfTheEnd(dapp);
      expect(await questions(phone).count()).toBe(0);
    },
  );

  journey('learns of an import later, if the relay was out of reach', async ({ openWallet, sandbox, server }) => {
    const { relay } = sandbox.services;
    const phone = await openWallet('iphone', { owner: newOwner() });
    const dapp = await connect(phone, server);
    keepInICloud(phone);
    await unlock(phone, '/home-import');
    await tap(phone, 'Import my backup');

    relay.goDown();
    const restarted = phone.page.waitForEvent('load');
    await tap(phone, 'Yes, import my backed up wallet');
    await restarted;

    relay.heal();
    await learnsOfTheEnd(dapp);
  });

  journey('stays connected to a wallet whose lost phrase is restored', async ({ openWallet, server }) => {
    const owner = newOwner();
    const phone = await openWallet('iphone', { owner });
    const dapp = await connect(phone, server);
    keepInICloud(phone, owner);
    phone.memory.secrets.delete('ZerlinKeyStore_mnemonic');
    await phone.page.reload();
    await tap(phone, 'Import my backup');

    const signature = ask(dapp, 'personal_sign', [toHex('Still there?'), owner.address]);
    await see(phone, 'Still there?');
    await press(phone, 'Sign');
    expect(await signerOf('Still there?', signature)).toBe(owner.address);
  });

  journey('can ask only for what the user has granted', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server, { methods: ['personal_sign'] });
    await dapp.claim!(['personal_sign', 'eth_sendTransaction']);
    await expect(ask(dapp, 'eth_sendTransaction', [{ to: friend, value: '0x1' }])).rejects.toBeDefined();
    expect(await questions(phone).count()).toBe(0);

    await dapp.intrude!('From nowhere');
    void ask(dapp, 'personal_sign', [toHex('From the session'), dapp.owner]);
    await see(phone, 'From the session');
    expect(await questions(phone).count()).toBe(1);
  });

  journey('cannot lock the user out of the wallet', async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const long = ask(dapp, 'personal_sign', [toHex('x'.repeat(200_000)), dapp.owner]); // as hex, only digits
    await press(phone, 'Refuse');
    await expect(long).rejects.toMatchObject({ message: 'User rejected.' });

    const flood = Array.from({ length: 12 }, (_, at) => ask(dapp, 'personal_sign', [toHex(`Bid ${at}`), dapp.owner]));
    await expect(Promise.any(flood.map((each) => each.catch(({ message }) => message)))).resolves.toMatch(/too many/);
    await expect.poll(() => questions(phone).count()).toBe(10);

    await dapp.litter!();
    await expect.poll(() => phone.page.evaluate(sizeOfSessions)).toBeLessThan(50_000);
  });

  journey('learns who signs in, or that the user refuses', async ({ openWallet, sandbox, server }) => {
    const phone = await openWallet('iphone', { hasClock: true });
    const owner = await walletOn(phone);
    for (const statement of [undefined, 'I accept the rules']) {
      const signIn = await askToSignIn(server.url, statement);
      await scanNext(phone, signIn.uri);
      await see(phone, 'Authentication request');
      await press(phone, 'Sign');
      expect((await signIn.answer).p.iss).toBe(`did:pkh:eip155:1:${owner}`);
    }
    const late = await askToSignIn(server.url);
    await scanNext(phone, late.uri);
    await see(phone, 'Authentication request');
    await agreeUnheard(phone, sandbox.services.relay, 'Sign');
    sandbox.services.relay.heal();
    expect((await late.answer).p.iss).toBe(`did:pkh:eip155:1:${owner}`);

    const refused = await askToSignIn(server.url);
    await scanNext(phone, refused.uri);
    await press(phone, 'Refuse');
    await expect(refused.answer).rejects.toMatchObject({ message: 'User rejected.' });
  });
});

async function learnOfExpiry(phone: Phone): Promise<void> {
  await see(phone, 'This WalletConnect session has expired.');
  await tap(phone, 'OK');
}

journey(
  'The scanner takes the next code after one that is used, expired or ignored',
  async ({ openWallet, sandbox, server }) => {
    const phone = await openWallet('android', { hasClock: true });
    const used = await connect(phone, server);
    await scanNext(phone, used.uri);
    await tap(phone, 'Scan this code again'); // it was answered
    await learnOfExpiry(phone);

    const topic = '5e'.repeat(32);
    const code = `wc:${topic}@2?relay-protocol=irn&symKey=${'6d'.repeat(32)}`;
    await scanNext(phone, `${code}&expiryTimestamp=1700000000`);
    await learnOfExpiry(phone);

    await scanNext(phone, code);
    await expect.poll(() => JSON.stringify(sandbox.services.relay.asked('irn_subscribe'))).toContain(topic);
    await windTo(phone, 'This WalletConnect session has expired.', 6000);
    await tap(phone, 'OK');

    await connect(phone, server);
  },
);

journey('An app can connect once the relay is back', async ({ openWallet, sandbox, server }) => {
  const { relay } = sandbox.services;
  const [phone, dapp] = await Promise.all([
    openWallet('iphone', { owner: newOwner(), hasClock: true }),
    dapps.today(server.url),
  ]);
  relay.goDown();
  await scanNext(phone, dapp.uri);
  await windTo(phone, 'This code could not be checked.', 2000); // shorter than the message stays
  await outlastToasts(phone);

  relay.heal();
  await tap(phone, 'Scan this code again');
  await see(phone, 'Session proposal');
  await agreeUnheard(phone, relay, 'Authorise');
  for (let seconds = 0; seconds < 100; seconds += 5) {
    await phone.page.clock.fastForward(5000);
    await setTimeout(50); // the library's tries to connect take real time
  }
  expect(await questions(phone).count()).toBe(0);

  relay.heal();
  const { accounts, chains } = await dapp.session;
  expect(chains).toEqual([137]);
  const signature = ask(dapp, 'personal_sign', [toHex('Still there?'), accounts[0]]);
  await see(phone, 'Still there?');
  await agreeUnheard(phone, relay, 'Sign');
  relay.heal();
  expect(await signerOf('Still there?', signature)).toBe(accounts[0]);
});

journey('After an iPhone has slept, apps are heard as before', async ({ openWallet, sandbox, server }) => {
  const { relay } = sandbox.services;
  const phone = await openWallet('iphone', { owner: newOwner(), hasClock: true });
  const first = await connect(phone, server);
  await phone.sleep(1);
  const signature = ask(first, 'personal_sign', [toHex('Still there?'), first.owner]);
  await see(phone, 'Still there?');
  relay.forget();
  relay.fail('irn_publish', 'silent', 1);
  await press(phone, 'Sign');
  await expect.poll(() => relay.asked('irn_publish').length).toBe(1);
  await phone.sleep(1);
  const answer = await Promise.race([signature, setTimeout(10_000, 'sent too late')]); // the library's way takes 15 seconds
  expect(await signerOf('Still there?', Promise.resolve(answer as Hex))).toBe(first.owner);

  const second = await dapps.today(server.url);
  for (let times = 0; times < 3; times++) await phone.sleep(0.1); // back and forth between two apps
  await openLink(phone, second.uri);
  await see(phone, 'Session proposal');
});

journey(
  'Apps are heard again though the relay has refused the wallet once',
  async ({ openWallet, sandbox, server }) => {
    const { relay } = sandbox.services;
    const phone = await openWallet('iphone', { owner: newOwner(), hasClock: true });
    const dapp = await connect(phone, server);
    relay.leeway = 120;
    relay.forget();
    await phone.sleep(3);
    await expect.poll(() => relay.asked('/').length).toBeGreaterThan(0);
    relay.leeway = Infinity;
    void ask(dapp, 'personal_sign', [toHex('Still there?'), dapp.owner]);
    await windTo(phone, 'Still there?', 5000);
  },
);

journey(
  'The user learns that a new session has ended, as the relay never confirmed it',
  async ({ openWallet, sandbox, server }) => {
    const phone = await openWallet('android', { owner: newOwner(), hasClock: true });
    const dapp = await dapps.today(server.url);
    await scan(phone, dapp.uri);
    await see(phone, 'Session proposal');
    sandbox.services.relay.fail('wc_approveSession', 'cut off'); // after it has passed the approval on
    await press(phone, 'Authorise');
    await dapp.session;
    await windTo(phone, 'An error has occurred, please try again', 10_000);
    expect(await phone.page.evaluate(() => performance.now())).toBeGreaterThan(4 * 60_000);
  },
);

journey.for([
  ['a session', 'wc_approveSession'],
  ['a signature', 'irn_publish'],
] as const)(
  'Nothing is said of an app that leaves before the relay has confirmed %s',
  async ([what, method], { openWallet, sandbox, server }) => {
    const phone = await openWallet('android', { owner: newOwner(), hasClock: true });
    const dapp = await dapps.today(server.url);
    await scan(phone, dapp.uri);
    const { relay } = sandbox.services;
    const unconfirmed = () => relay.fail(method, 'cut off', 1); // after it has passed the message on
    if (what === 'a session') unconfirmed();
    await press(phone, 'Authorise');
    const { accounts } = await dapp.session;
    if (what === 'a signature') {
      const signature = ask(dapp, 'personal_sign', [toHex('Still there?'), accounts[0]]);
      await see(phone, 'Still there?');
      unconfirmed();
      await press(phone, 'Sign');
      await signature;
    }

    relay.fail('irn_unsubscribe', 'silent'); // so that the wallet can't delete the session yet
    void dapp.leave().catch(() => undefined);
    await expect.poll(() => relay.asked('irn_unsubscribe').length).toBeGreaterThan(1); // the app's and the wallet's

    const said = () => phone.page.getByText(/An error has occurred|does not know yet/).count();
    await expect.poll(said).toBe(0);
    for (let seconds = 0; seconds < 30; seconds += 5) {
      await phone.page.clock.runFor(5000);
      expect(await said()).toBe(0);
    }
  },
);

journey('Developers see, ping and delete what the wallet keeps', async ({ openWallet, server }) => {
  const phone = await openWallet('android');
  const dapp = await connect(phone, server, { name: 'Harbour' });
  await phone.follow('/setting/wallet-connect-v2');
  await see(phone, 'Session #0');
  expect(await phone.page.getByText('Harbour', { exact: true }).count()).toBe(2);

  const told = phone.page.waitForEvent('dialog');
  await tap(phone, 'Ping pairing #0');
  const dialog = await told;
  expect(dialog.message()).toBe('Ping succeeded');
  await dialog.dismiss();

  await tap(phone, 'Delete session #0');
  await see(phone, 'no sessions yet');
  await learnsOfTheEnd(dapp);
  await tap(phone, 'Delete pairing #0');
  await see(phone, 'no pairings yet');
});

journey(
  'A session that the user ends offline stays ended, and its app learns so later',
  async ({ openWallet, server }) => {
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    void ask(dapp, 'personal_sign', [toHex('Still there?'), dapp.owner]);
    await see(phone, 'Still there?');
    await phone.follow('/setting/wallet-connect-v2');
    const deletion = phone.page.getByRole('button', { name: 'Delete session #0', includeHidden: true });
    await deletion.waitFor();
    await phone.page.context().setOffline(true);
    await deletion.dispatchEvent('click');
    await see(phone, 'no sessions yet');
    await expect.poll(() => questions(phone).count()).toBe(0);

    await phone.page.context().setOffline(false);
    await phone.page.reload();
    await learnsOfTheEnd(dapp);
    expect(await questions(phone).count()).toBe(0);
  },
);

journey.for([
  ['the connection breaks', 'irn_unsubscribe', 503],
  ['the relay says nothing', 'irn_unsubscribe', 'silent'],
  ['no answer is confirmed', 'irn_publish', 'cut off'], // after the relay has passed it on
] as const)(
  'An app that leaves is gone, and holds up no other, also if %s before it has ended',
  async ([, method, fault], { openWallet, sandbox, server }) => {
    const { relay } = sandbox.services;
    const phone = await openWallet('android');
    const dapp = await connect(phone, server);
    const other = await connect(phone, server);
    relay.forget();
    relay.fail(method, fault);
    void other.leave().catch(() => undefined);
    await expect.poll(() => relay.asked(method).length).toBeGreaterThan(1); // the app's and the wallet's

    for (const text of ['Still there?', 'Also after a restart?']) {
      void ask(dapp, 'personal_sign', [toHex(text), dapp.owner]);
      await see(phone, text);
      await press(phone, 'Refuse');
      await phone.follow('/setting/wallet-connect-v2');
      await see(phone, 'Session #0');
      expect(await phone.page.getByText(/^Session #/).count()).toBe(1);
      await phone.page.goto(server.url);
    }
  },
);

journey(
  'An app that has left is gone, though the wallet was closed just then',
  async ({ openWallet, sandbox, server }) => {
    const { relay, 'sender-sites': senderSites } = sandbox.services;
    const phone = await openWallet('android');
    const dapp = await connect(phone, server, { origin: 'https://harbour.localhost' });
    const other = await connect(phone, server);
    senderSites.fail('/key', 'silent'); // holds up the question for 3 seconds
    await phone.page.reload();
    void ask(other, 'personal_sign', [toHex('Are you there?'), dapp.owner]);
    await see(phone, 'Are you there?');
    relay.forget();
    void ask(dapp, 'personal_sign', [toHex('Still there?'), dapp.owner]);
    await expect.poll(() => relay.asked('/acknowledgement').length).toBe(1);
    await other.leave();
    await expect.poll(() => relay.asked('/acknowledgement').length).toBe(2);

    await phone.page.reload();
    await see(phone, 'Still there?');
    await press(phone, 'Refuse');
    await phone.follow('/setting/wallet-connect-v2');
    await see(phone, 'Session #0');
    expect(await phone.page.getByText(/^Session #/).count()).toBe(1);
  },
);

journey('The mark of a verified site is only for an app that is known to be there', async ({ openWallet, server }) => {
  const phone = await openWallet('android');
  const ownLogo = 'https://harbour.localhost/too-large.svg';
  phone.page.on('request', (request) => expect.soft(request.url()).not.toBe(ownLogo));
  const mark = questions(phone).getByRole('img', { name: 'Verified brand identity' });
  for (const [origin, marks] of [
    ['https://harbour.localhost', 1],
    ['https://thief.localhost', 0],
    [undefined, 0],
  ] as const) {
    const dapp = await dapps.today(server.url, { origin, icons: [ownLogo] });
    await scanNext(phone, dapp.uri);
    await see(phone, 'Session proposal');
    await see(phone, new URL(origin ?? 'https://harbour.localhost').host); // and not where it says it is
    expect(await mark.count()).toBe(marks);
    await press(phone, 'Authorise');
    const { accounts } = await dapp.session;
    void ask(dapp, 'personal_sign', [toHex('Who am I?'), accounts[0]]);
    await see(phone, 'Who am I?');
    expect(await mark.count()).toBe(marks);
    await press(phone, 'Refuse');
  }
});
