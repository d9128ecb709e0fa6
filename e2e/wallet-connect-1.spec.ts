import type { Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import {
  parseTransaction,
  recoverAddress,
  recoverMessageAddress,
  recoverTransactionAddress,
  recoverTypedDataAddress,
  toHex,
  type Address,
  type Hex,
} from 'viem';
import { expect } from 'vitest';
import { agreeUnheard, dapps, press, questions, scan, type Dapp, type Wishes } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import type { WalletServer } from './server.ts';
import {
  enterPin,
  enterWords,
  openLink,
  otherPhrase,
  otherWallet,
  pressBackKey,
  see,
  tap,
  unlock,
  windTo,
} from './wallet.ts';

const shop = `0x${'35'.repeat(20)}` as const;

/** Opens the wallet on a phone and an app on a computer, scans the app's code and connects. */
async function connect(
  openWallet: OpenWallet,
  device: Device,
  { url }: WalletServer,
  wishes?: Wishes,
): Promise<Dapp & { phone: Phone; owner: Address }> {
  const owner = newOwner();
  const [phone, dapp] = await Promise.all([openWallet(device, { owner }), dapps.version1(url, wishes)]);
  await scan(phone, dapp.uri);
  await see(phone, 'It cannot move funds without your permission');
  expect(await questions(phone).getByRole('img', { name: 'Verified brand identity' }).count()).toBe(0);
  await press(phone, 'Connect');
  expect(await dapp.session).toMatchObject({ accounts: [owner.address] });
  await press(phone, 'Done');
  return { ...dapp, phone, owner: owner.address };
}

/** Answers the topmost of two modals, and gives the button of the other one that a second tap would press. */
async function tapTwice(): Promise<string | undefined> {
  const top = [...document.querySelectorAll('ion-modal')].at(-1)!;
  const button = top.querySelector<HTMLElement>('[color=primary]')!;
  const { x, y } = button.getBoundingClientRect();
  button.click();
  while (top.isConnected) await new Promise(requestAnimationFrame);
  return document.elementFromPoint(x + 20, y + 20)?.closest('button')?.innerText;
}

const receiptOf = async (sandbox: Sandbox, name: 'ethereum' | 'polygon', hash: unknown): Promise<unknown> =>
  (await sandbox.chain(name)).answer('eth_getTransactionReceipt', [hash]);

const order = {
  domain: { name: 'Harbour', chainId: 137 },
  types: { Order: [{ name: 'boats', type: 'uint256' }] },
  primaryType: 'Order',
  message: { boats: 3n },
} as const;
const orderAsSent = JSON.stringify({
  ...order,
  types: {
    EIP712Domain: [
      { name: 'name', type: 'string' },
      { name: 'chainId', type: 'uint256' },
    ],
    ...order.types,
  },
  message: { boats: 3 },
});

journey('an app gets each kind of signature after the user has seen what is signed', async ({ openWallet, server }) => {
  const { phone, request, owner } = await connect(openWallet, 'android', server);
  const agree = async (method: string, params: unknown[], shown: string): Promise<Hex> => {
    const signature = request(method, params);
    await see(phone, shown);
    await press(phone, 'Sign');
    return (await signature) as Hex;
  };

  const message = 'Land ahoy! ⚓';
  const personal = await agree('personal_sign', [message, owner], message);
  expect(await recoverMessageAddress({ message, signature: personal })).toBe(owner);

  const hash = `0x${'9e'.repeat(32)}` as const; // spells no text
  const raw = await agree('eth_sign', [owner, hash], 'can take everything you keep in this wallet');
  expect(await recoverAddress({ hash, signature: raw })).toBe(owner);

  const typed = await agree('eth_signTypedData', [owner, orderAsSent], 'boats');
  expect(await recoverTypedDataAddress({ ...order, signature: typed })).toBe(owner);

  const piledUp = `e${'\u0301'.repeat(6)}`.repeat(9000); // as one piece, the browser needs a minute for it
  const long = await agree('personal_sign', [`${piledUp}The end`, owner], 'The end');
  expect(await recoverMessageAddress({ message: `${piledUp}The end`, signature: long })).toBe(owner);

  const tokenUntil = (exp?: number): string =>
    [
      { typ: 'JWT', alg: 'ETH' },
      { iss: owner, scope: 'all', exp, sub: 'wallet' },
    ]
      .map((part) => btoa(JSON.stringify(part)))
      .join('.');
  await expect(request('personal_sign', [tokenUntil(), owner])).rejects.toMatchObject({
    message: 'An error has occurred: This token would be valid for too long',
  });
  await press(phone, 'Done');
  await agree('personal_sign', [tokenUntil(Date.now() + 240_000), owner], 'Lets this site act for your wallet until');
  await agree(
    'personal_sign',
    [JSON.stringify({ certificateId: 42, timestamp: new Date().toISOString() }), owner],
    'Lets this site read the private details of one of your products',
  );

  phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  const locked = request('personal_sign', [message, owner]);
  await see(phone, 'An app asks for your consent');
  expect(await questions(phone).count()).toBe(0);
  await pressBackKey(phone);
  await expect(locked).rejects.toMatchObject({ message: 'Rejected by user' });
  const unlocked = request('personal_sign', [message, owner]);
  await enterPin(phone);
  await press(phone, 'Sign');
  expect(await unlocked).toBe(personal);
});

journey(
  'transactions go to the chain of the session, which the app can change',
  async ({ openWallet, sandbox, server }) => {
    const { phone, request, owner } = await connect(openWallet, 'iphone', server);
    const ignored = {
      type: '0x2',
      gasPrice: '0x1',
      maxFeePerGas: '0x1',
      accessList: [{ address: shop, storageKeys: [] }],
    };
    const transaction = { from: owner, to: shop, value: '0x1', data: '', ...ignored };

    const send = async (): Promise<unknown> => {
      const sending = request('eth_sendTransaction', [{ ...transaction }]);
      await see(phone, 'Estimated fee');
      await press(phone, 'Send');
      await see(phone, 'Your transaction has been broadcasted');
      await press(phone, 'Done');
      return sending;
    };
    expect(await receiptOf(sandbox, 'polygon', await send())).toMatchObject({ status: '0x1', to: shop });

    // Not for one request only: the wallet may still be asking again for the price of the first transaction.
    sandbox.services['gas-station'].fail('*', () => ({ fastest: 0.4 }));
    const signing = request('eth_signTransaction', [{ ...transaction, nonce: '0x7' }]);
    await see(phone, 'Sign transaction');
    await see(phone, '0.000008400000000001 MATIC');
    sandbox.services['gas-station'].heal();
    const switching = request('wallet_switchEthereumChain', [{ chainId: '0x1' }]);
    await see(phone, 'Switch to Ethereum Mainnet');
    await press(phone, 'Switch chain');
    expect(await switching).toBe('');
    expect(Number(await request('eth_chainId', []))).toBe(1);

    await press(phone, 'Sign'); // still on the chain that its modal shows
    const signed = (await signing) as `0x02${string}`;
    const asShown = { type: 'legacy', chainId: 137, to: shop, value: 1n, gas: 21_000n, gasPrice: 400_000_000n };
    expect(parseTransaction(signed)).toMatchObject({ ...asShown, nonce: 7 });
    expect(await recoverTransactionAddress({ serializedTransaction: signed })).toBe(owner);

    expect(await receiptOf(sandbox, 'ethereum', await send())).toMatchObject({ status: '0x1', to: shop });
    expect(await request('wallet_switchEthereumChain', [{ chainId: '0x1' }])).toBe(''); // without a question
  },
);

journey('refusals and failures reach the app as errors', async ({ openWallet, sandbox, server }) => {
  const name = 'Enter your 12 words on abc.app';
  const { phone, request, owner } = await connect(openWallet, 'android', server, { name, url: '' });
  const transaction = { from: owner, to: shop, value: '0x1' };
  const expectError = (message: unknown, method: string, ...params: unknown[]): Promise<void> =>
    expect(request(method, params)).rejects.toMatchObject({ message });

  const refused = expectError('Rejected by user', 'personal_sign', 'Land ahoy!', owner);
  await press(phone, 'Refuse');
  await refused;

  const mistaken = expectError('Address requested does not match active account', 'eth_sign', otherWallet, '0x61');
  await press(phone, 'Sign');
  await mistaken;

  await expectError('JSON RPC method not supported', 'eth_signTypedData_v4');
  await expectError('', 'wallet_switchEthereumChain', { chainId: '0x5' });
  await see(phone, 'This network is not yet supported');
  await see(phone, 'Unknown app');
  expect(await phone.page.getByText(name).count()).toBe(0);
  await press(phone, 'Done');

  await phone.page.clock.install();
  const polygon = await sandbox.chain('polygon');
  const nodes = [polygon.front, (await sandbox.chain('ethereum')).front];
  for (const node of nodes) node.fail('eth_gasPrice', 500);
  const priceless = expectError(expect.stringMatching(/^An error has occurred: ./), 'eth_sendTransaction', transaction);
  await windTo(phone, 'An error has occurred, please try again', 4000);
  await priceless;
  await press(phone, 'Done');
  for (const node of nodes) node.heal();

  polygon.front.fail('eth_sendRawTransaction', new Error('Out of coins'));
  const failed = expectError('An error has occurred: Out of coins', 'eth_sendTransaction', transaction);
  await press(phone, 'Send');
  await failed;
  await see(phone, 'An error has occurred, please try again');
});

journey(
  'a session outlives restarts, the first start of version 2, and two requests at once, until the app leaves',
  async ({ openWallet, server }) => {
    const openWithoutVersion2: OpenWallet = (device, start) =>
      openWallet(device, { ...start, flips: ['scanFullScreen'] });
    const dapp = await connect(openWithoutVersion2, 'android', server, { chains: [5] });
    const { phone, request, leave, owner, session, uri } = dapp;
    expect((await session).chains).toEqual([1]); // the wallet has no node of the other
    phone.memory.preferences.delete('featureFlips');
    await phone.page.reload();
    const ofVersion2 = await dapps.today(server.url);
    await openLink(phone, ofVersion2.uri);
    await press(phone, 'Authorise');
    await ofVersion2.session;

    await phone.page.reload();
    const messages = ['first', 'second'];
    const signatures = messages.map((message) => request('personal_sign', [message, owner]));
    await expect.poll(() => phone.page.locator('ion-modal').count()).toBe(2);
    await openLink(phone, uri.split('?')[0]!); // as a page on the same phone does with each request
    await phone.page.locator('ion-modal').last().getByRole('button', { name: 'Sign' }).waitFor();
    expect(await phone.page.evaluate(tapTwice)).toBeUndefined();
    await press(phone, 'Sign');
    const signers = signatures.map(async (signature, index) =>
      recoverMessageAddress({ message: messages[index]!, signature: (await signature) as Hex }),
    );
    expect(await Promise.all(signers)).toEqual([owner, owner]);

    void request('eth_sendTransaction', [{ from: owner, to: shop, value: '0x1' }]);
    await see(phone, 'Estimated fee');
    await leave();
    await expect.poll(() => phone.page.locator('ion-modal').count()).toBe(0);
    expect(await phone.page.evaluate(() => localStorage.getItem('walletconnect'))).toBeNull();
  },
);

journey('after an import, the app goes on with the new wallet', async ({ openWallet, server }) => {
  const { phone, request, owner } = await connect(openWallet, 'android', server);
  await unlock(phone, '/backup-import');
  await enterWords(phone, otherPhrase);
  await tap(phone, 'Confirm');
  await tap(phone, 'Confirm Import');
  await expect.poll(() => request('eth_accounts', [])).toEqual([otherWallet]);

  const message = 'Land ahoy!';
  const former = expect(request('personal_sign', [message, owner])).rejects.toMatchObject({
    message: 'Address requested does not match active account',
  });
  await press(phone, 'Sign');
  await former;
  const signing = request('personal_sign', [message, otherWallet]);
  await press(phone, 'Sign');
  expect(await recoverMessageAddress({ message, signature: (await signing) as Hex })).toBe(otherWallet);
});

journey(
  'after a used code and one whose bridge is down, the scanner takes the next code',
  async ({ openWallet, sandbox, server }) => {
    const { bridge } = sandbox.services;
    const [phone, used] = await Promise.all([
      openWallet('iphone', { owner: newOwner(), hasClock: true }),
      dapps.version1(server.url),
    ]);
    const refusal = expect(used.session).rejects.toMatchObject({ message: 'User rejected session request' });
    await scan(phone, used.uri);
    await press(phone, 'Cancel');
    await refusal;

    bridge.forget();
    await scan(phone, used.uri);
    await tap(phone, 'Scan this code again'); // it was answered
    const connections = () => bridge.asked('/').filter(({ headers }) => headers.origin); // those of the phone
    await expect.poll(connections).not.toEqual([]); // it waits for the app from now on
    await windTo(phone, 'This WalletConnect session has expired. Please scan a new QR Code.', 2750);
    await tap(phone, 'OK');

    const next = await dapps.version1(server.url);
    bridge.goDown();
    await phone.camera.hold(next.uri);
    await windTo(phone, 'An error has occurred. Please try again', 2750);
    await tap(phone, 'Retry');

    bridge.heal();
    const last = await dapps.version1(server.url);
    await phone.camera.hold(last.uri);
    await see(phone, 'It cannot move funds without your permission');
    await agreeUnheard(phone, bridge, 'Connect');
    expect(await phone.page.getByText('Your wallet is connected').count()).toBe(0);

    await phone.page.reload(); // the phone has ended the app
    bridge.heal();
    const { accounts, chains } = await last.session;
    expect(chains).toEqual([137]);

    const signature = last.request('personal_sign', [toHex('Still there?'), accounts[0]]);
    await see(phone, 'Still there?');
    await agreeUnheard(phone, bridge, 'Sign');
    bridge.heal();
    expect(await recoverMessageAddress({ message: 'Still there?', signature: (await signature) as Hex })).toBe(
      accounts[0],
    );
  },
);
