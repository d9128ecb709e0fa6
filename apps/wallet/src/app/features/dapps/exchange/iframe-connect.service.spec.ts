import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import type { IframeConnectHostOptions } from '@zerlin/iframe-connect';
import { BehaviorSubject } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { address } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { NavigationService } from '../../../core/platform/navigation.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { SessionService } from '../../unlock/session.service';
import { GasStationService } from '../signing/gas-station.service';
import { IframeConnectService } from './iframe-connect.service';

vi.mock('@zerlin/iframe-connect', () => ({
  IframeConnectHost: class {
    readonly options: IframeConnectHostOptions;
    constructor(options: IframeConnectHostOptions) {
      this.options = options;
    }
  },
}));

const signTransaction = vi.fn(async () => 'signed');
const queueTransaction = vi.fn((send: () => Promise<unknown>) => send());
const wallet = {
  address,
  privateKey: '0x1' as string | undefined,
  configuration: { chainId: 99 },
  walletservice: { signTransaction, queueTransaction, sign: async (text: string) => `signed ${text}` },
  web3: {
    url: '/node',
    getChainId: async () => 99,
    gweiToWei: (price: string) => `${price} gwei`,
    request: async ({ method }: { method: string }) => `reply to ${method}`,
  },
};
const guard = { isAuth: vi.fn(async () => false), isLocked: async () => true };
const session = { mayBeInOtherHands: false };
const enterPin = async (): Promise<boolean> => !(session.mayBeInOtherHands = false);
const $isShown = new BehaviorSubject(true);

/** What the web app's host is given. */
async function lend(): Promise<IframeConnectHostOptions> {
  const host = await TestBed.inject(IframeConnectService).getHost({ targetWindow: window });
  return (host as unknown as { options: IframeConnectHostOptions }).options;
}

beforeEach(() => {
  Object.assign(wallet, { privateKey: '0x1' });
  session.mayBeInOtherHands = false;
  guard.isAuth.mockReset().mockResolvedValue(false);
  TestBed.configureTestingModule({
    providers: [
      provideZerlin({ getWalletInstance: async () => wallet }),
      {
        provide: GasStationService,
        useValue: { fetchGasStation: async (id: number) => ({ fastest: id + 0.1 + 0.2 }) },
      },
      { provide: IsAuthGuard, useValue: guard },
      { provide: NavigationService, useValue: { isShown: () => $isShown } },
      { provide: SessionService, useValue: session },
    ],
  });
});

it('lends the account, the address of its node and the chain’s fastest gas price', async () => {
  const { chain, gasPricer, signer } = await lend();
  expect([signer.address, chain.url]).toEqual([address, `${location.origin}/node`]);
  expect(await gasPricer!()).toBe('99.300000000 gwei');

  wallet.privateKey = undefined; // its phrase can't be read
  expect((await lend()).signer.address).toBe('');
});

it.each([
  ['eth_sendRawTransaction', 1],
  ['eth_call', 0],
])('passes %s on to the node, by the queue of the wallet’s own transactions %i times', async (method, times) => {
  queueTransaction.mockClear();
  const { chain } = await lend();
  expect(await chain.request({ method, jsonrpc: '2.0', id: 1 })).toBe(`reply to ${method}`);
  expect(queueTransaction).toHaveBeenCalledTimes(times);
});

it('signs no transaction that is meant for another chain', async () => {
  const { signer } = await lend();
  expect(await signer.signTransaction({ chainId: '0x63' })).toBe('signed');
  await expect(signer.signTransaction({ chainId: 1 })).rejects.toThrow('This wallet signs for the chain 99 only');
  expect(signTransaction).toHaveBeenCalledOnce();
});

it('signs nothing from a return to the locked app until the PIN is given, and then what is asked later', async () => {
  const { signer } = await lend();
  expect(await signer.sign('Hello')).toBe('signed Hello');
  expect(guard.isAuth).not.toHaveBeenCalled();

  session.mayBeInOtherHands = true;
  $isShown.next(false);
  await expect(signer.sign('Hello')).rejects.toThrow('The wallet is locked');
  expect(guard.isAuth, 'The PIN page covers another page').not.toHaveBeenCalled();

  $isShown.next(true);
  await expect(signer.sign('Hello')).rejects.toThrow('The wallet is locked');
  guard.isAuth.mockClear().mockImplementation(enterPin);
  const early = [signer.sign('Hello'), signer.sign('Bye')];
  for (const request of early) await expect(request).rejects.toThrow('The wallet is locked');
  expect(guard.isAuth, 'One PIN page is for both').toHaveBeenCalledOnce();
  expect(await signer.sign('Hello')).toBe('signed Hello');
});

it('signs nothing behind another page, nor while that is about to open', async () => {
  const { signer } = await lend();
  onTestFinished(() => $isShown.next(true));
  $isShown.next(false);
  await expect(signer.sign('Hello')).rejects.toThrow('The wallet is locked');

  $isShown.next(true);
  let mayOpen!: (isAllowed: boolean) => void;
  const guard = () => new Promise<boolean>((resolve) => (mayOpen = resolve));
  const router = TestBed.inject(Router);
  router.resetConfig([{ path: 'backup', canActivate: [guard], children: [] }]);
  const navigation = router.navigateByUrl('/backup');
  await vi.waitFor(() => expect(mayOpen).toBeDefined());
  await expect(signer.sign('Hello')).rejects.toThrow('The wallet is locked');
  mayOpen(false);
  await navigation;
  expect(await signer.sign('Hello')).toBe('signed Hello');
});

it('asks no more for the PIN once the user has closed its page three times, until they come back', async () => {
  session.mayBeInOtherHands = true;
  const { signer } = await lend();
  for (let times = 0; times < 5; times++) {
    await expect(signer.sign('Hello')).rejects.toThrow('The wallet is locked');
    await new Promise((resolve) => setTimeout(resolve)); // the user closes the page
  }
  expect(guard.isAuth).toHaveBeenCalledTimes(3);

  guard.isAuth.mockImplementation(enterPin);
  await TestBed.inject(IframeConnectService).welcome();
  expect(await signer.sign('Hello')).toBe('signed Hello');
});

it('has no lock without a PIN', async () => {
  vi.spyOn(guard, 'isLocked').mockResolvedValueOnce(false);
  const { signer } = await lend();
  session.mayBeInOtherHands = true;
  expect(await signer.sign('Hello')).toBe('signed Hello');
});
