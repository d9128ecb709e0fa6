import type {
  IframeConnectClient,
  IframeConnectHost,
  IframeConnectHostOptions,
  TransactionRecord,
} from '@zerlin/iframe-connect';
import { build } from 'esbuild';
import { fileURLToPath } from 'node:url';
import type { Browser, Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { launchChromium } from './chromium/index.ts';

declare global {
  /** The package, inside each page of these tests. */
  const connect: typeof import('@zerlin/iframe-connect');
  /** In the embedding page. */
  let host: IframeConnectHost;
  let asked: unknown[];
  /** In the frame. */
  let client: IframeConnectClient;
  let events: unknown[][];
}

const account = '0x58A57ed9d8d624cBD12e2C467D34787555bB1b25';
const [wallet, webApp, stranger] = ['http://wallet.localhost', 'http://app.localhost', 'http://stranger.localhost'];

const clientPage = `<script src="/package.js"></script><script>
  var events = [];
  var client = new connect.IframeConnectClient();
  for (const name of ['OnHandshakeSuccess', 'OnHandshakeFail']) {
    client.on(name, (...facts) => events.push([name, ...facts.map((fact) => fact?.message ?? fact)]));
  }
</script>`;

let browser: Browser;
let code: string;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  const entryPoints = [fileURLToPath(import.meta.resolve('@zerlin/iframe-connect'))];
  const { outputFiles } = await build({ entryPoints, bundle: true, globalName: 'connect', write: false });
  code = outputFiles[0]!.text;
  browser = await launchChromium();
});
afterAll(() => browser.close());

beforeEach(async () => {
  page = await browser.newPage();
  await page.route('**/*', (route) => {
    const { origin, pathname } = new URL(route.request().url());
    if (pathname === '/package.js') return route.fulfill({ body: code, contentType: 'text/javascript' });
    const embedding = `<script src="/package.js"></script><iframe src="${webApp}/"></iframe>`;
    return route.fulfill({ body: origin === wallet ? embedding : clientPage, contentType: 'text/html' });
  });
  await page.goto(wallet);
  frame = page.frames()[1]!;
  return () => page.context().close();
});

/** Builds the host in the embedding page. Its signer returns what it would sign. */
const lend = (changes: { account?: string; gasPrice?: string; chainFails?: boolean; targetDomain?: string } = {}) =>
  page.evaluate(
    ({ account, gasPrice, chainFails, targetDomain }) => {
      asked = [];
      const options: IframeConnectHostOptions = {
        chain: {
          url: 'http://node.localhost/',
          getChainId: async () => {
            if (chainFails) throw new Error('The node is down');
            return 99;
          },
          getGasPrice: async () => '7',
          getTransactionCount: async () => 5,
          request: async (call) => ({ ...call, id: typeof call.id, error: { code: -32000, message: 'reverted' } }),
        },
        signer: {
          address: account,
          sign: async (text) => {
            asked.push(text);
            return `signed ${text}`;
          },
          signTransaction: async (transaction) => transaction,
        },
        ...(gasPrice && { gasPricer: async () => gasPrice }),
        targetWindow: frames[0]!,
        targetDomain,
      };
      host = new connect.IframeConnectHost(options);
    },
    { account, targetDomain: webApp, ...changes },
  );

/** True once the web app has answered, false when the time is up. */
const shakeHands = (): Promise<boolean> => page.evaluate(() => host.init().catch((reason: boolean) => reason));

const signTx = (tx: TransactionRecord): Promise<unknown> =>
  frame.evaluate((tx) => client.signTx({ tx }).catch((error: Error) => error.message), tx);

describe('The wallet that a page lends to its frame', () => {
  it('is known to the web app after the handshake, and answers nothing before', async () => {
    await lend();
    const sign = () => frame.evaluate(() => client.sign({ dataToSign: 'Hello' }));
    expect(await sign()).toBeNull();
    expect(await frame.evaluate(() => client.load({ key: 'a' }))).toBeNull();

    expect(await shakeHands()).toBe(true);
    await expect
      .poll(() => frame.evaluate(() => events))
      .toEqual([['OnHandshakeSuccess', account, 99, 'http://node.localhost/']]);
    expect(await frame.evaluate(() => client.account)).toBe(account);
    expect(await sign()).toBe('signed Hello');
    expect(await page.evaluate(() => asked)).toEqual(['Hello']);
  });

  it('still serves a web app that could not learn the chain', async () => {
    await lend({ chainFails: true });
    expect(await shakeHands()).toBe(true);
    await expect.poll(() => frame.evaluate(() => events)).toEqual([['OnHandshakeFail', 'The node is down']]);
    expect(await frame.evaluate(() => client.sign({ dataToSign: 'Hello' }))).toBe('signed Hello');
  });

  it('is not lent without an account', async () => {
    await expect(lend({ account: '' })).rejects.toThrow('Unable to get account from signer');
  });

  it('passes on the node’s whole response, and can’t switch the chain by itself', async () => {
    await lend();
    await shakeHands();
    expect(await frame.evaluate(() => client.rpc({ method: 'eth_call', params: [1] }))).toEqual({
      method: 'eth_call',
      params: [1],
      jsonrpc: '2.0',
      id: 'number',
      error: { code: -32000, message: 'reverted' },
    });
    expect(await frame.evaluate(() => client.switch({ chainId: 137 }))).toEqual({ success: false, chainId: 137 });
  });

  it('completes a transaction with what is missing, and refuses that of another account', async () => {
    await lend();
    await shakeHands();
    const completed = { from: account, chainId: 99, gasPrice: '7', gasLimit: '500000', nonce: 5 };
    const given = { from: account.toLowerCase(), chainId: 1, gasPrice: '0', gasLimit: '0x5208', nonce: '0' };

    expect(await signTx({})).toEqual(completed);
    expect(await signTx({ from: null, chainId: 0, gasPrice: 0, gasLimit: '', nonce: 0 })).toEqual(completed);
    expect(await signTx({ gas: 21_000, to: '0x1', data: '' })).toEqual({
      ...completed,
      gas: 21_000,
      to: '0x1',
      data: '',
    });
    expect(await signTx(given)).toEqual(given);
    expect(await signTx({ from: '0x1' })).toBe("Invalid sender '0x1'");
  });

  it('has a price of its own for gas', async () => {
    await lend({ gasPrice: '30500000000' });
    await shakeHands();
    expect(await signTx({})).toMatchObject({ gasPrice: '30500000000' });
  });

  it('keeps values for the web app, out of reach of the page’s own', async () => {
    await lend();
    await shakeHands();
    await page.evaluate(() => localStorage.setItem('phrase', 'secret'));
    const load = (key: string) => frame.evaluate((key) => client.load({ key }), key);
    const persist = (key: string, value: string) =>
      frame.evaluate(([key, value]) => client.persist({ key, value }), [key, value] as const);

    for (const key of ['phrase', '__proto__', 'length']) {
      expect(await load(key)).toEqual({ success: false });
      expect(await persist(key, `the ${key}`)).toEqual({ success: true });
      expect(await load(key)).toEqual({ success: true, value: `the ${key}` });
    }
    await persist('phrase', '');
    expect(await load('phrase')).toEqual({ success: false });
    expect(await page.evaluate(() => localStorage.getItem('phrase'))).toBe('secret');
    await persist('half', 'x'.repeat(500_000));
    await persist('half', 'y'.repeat(500_000));
    await expect(persist('other half', 'x'.repeat(500_000))).rejects.toThrow(/quota/);
    expect(await load('other half')).toEqual({ success: false });
  });

  it('is served to one origin only: not to a page that the frame moves on to, but again after the way back', async () => {
    await lend();
    await shakeHands();
    const signed = () =>
      frame.evaluate(() =>
        client.sign({ dataToSign: 'Hello', timeoutMs: 500 }).catch((error: { code: string }) => error.code),
      );

    await frame.goto(stranger);
    expect(await signed()).toBe('METHOD_CALL_TIMEOUT');
    expect(await frame.evaluate(() => events)).toEqual([]);
    expect(await page.evaluate(() => asked)).toEqual([]);

    await frame.evaluate(() => parent.postMessage({ penpal: 'syn' }, '*')); // an older protocol of the messaging library
    await frame.goto(`${webApp}/next`);
    expect(await signed()).toBe('signed Hello');
  });

  it('waits 750 ms for the web app, and still serves one that comes later', async () => {
    await frame.goto(stranger);
    await lend();
    const start = performance.now();
    expect(await shakeHands()).toBe(false);
    expect(performance.now() - start).toBeGreaterThan(740);

    await frame.goto(webApp);
    await expect.poll(() => frame.evaluate(() => client.account)).toBe(account);
  });

  it('keeps no frame in memory that another one has replaced', async () => {
    const devTools = await page.context().newCDPSession(page);
    const countDocuments = async (): Promise<number> => {
      await page.evaluate(
        (srcdoc) =>
          new Promise((onload) => {
            document.querySelector('iframe')!.remove();
            document.body.append(Object.assign(document.createElement('iframe'), { srcdoc, onload }));
          }),
        clientPage,
      );
      await lend({ targetDomain: undefined });
      expect(await shakeHands()).toBe(true);
      await devTools.send('HeapProfiler.collectGarbage');
      return (await devTools.send('Memory.getDOMCounters')).documents;
    };
    await countDocuments();
    const documents = await countDocuments();
    for (let frames = 0; frames < 3; frames++) await countDocuments();
    expect(await countDocuments()).toBeLessThanOrEqual(documents);
  });
});
