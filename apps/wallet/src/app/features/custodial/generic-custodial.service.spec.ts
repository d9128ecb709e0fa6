import { TestBed } from '@angular/core/testing';
import type { Network } from '@zerlin/deployment';
import { generateKeyPairSync } from 'node:crypto';
import { firstValueFrom, of } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { phrase } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService } from '../../core/account/user.service';
import { isUnanswered } from '../../core/platform/failures';
import { GenericCustodialService } from './generic-custodial.service';
import { decryptOnLandingPage } from './landing-page-cipher';

const newKeys = (modulusLength: number) =>
  generateKeyPairSync('rsa', {
    modulusLength,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });
/** A PEM without its BEGIN and END lines; the line breaks remain. */
const bare = (pem: string): string => pem.replace(/-----[^-]+-----\n/g, '');

const { publicKey, privateKey } = newKeys(4096);
const url = 'https://brand.example/wallet?a=1';
const wallet = { type: 'custodialWallet', address: bare(publicKey), url };
const approved = { isApproved: true, isAuthentic: true, data: { providers: [wallet] } };

let identity: unknown;
/** Settles when the chain says whether the brand is approved now. */
let chain: Promise<unknown> | undefined;
let service: GenericCustodialService;
const landingPage = (): Promise<string> => service.generateLinkToCustodialWalletLandingPage('0xbrand', 'norelle');
const isOffered = (network: Network = 'norelle'): Promise<boolean> =>
  firstValueFrom(service.hasBrandCustodialWalletProvider('0xbrand', network));

beforeEach(() => {
  chain = undefined;
  const getWalletInstance = async (network: string) => ({
    methods: {
      getIdentity: async (address: string, query: { lastApproval: boolean }) => {
        if (query.lastApproval === false) await chain;
        return network !== 'mainnet' && address === '0xbrand' ? identity : {};
      },
    },
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: UserService, useValue: { getMnemonic: () => of(phrase) } },
      provideZerlin({ getWalletInstance }),
    ],
  });
  service = TestBed.inject(GenericCustodialService);
});

it('hands the phrase over so that the brand’s first custodial wallet alone can read it', async () => {
  const other = { ...wallet, url: 'https://other.example' };
  identity = {
    isApproved: true,
    isAuthentic: true,
    data: { providers: [{ type: 'missing', url: 'x' }, wallet, other] },
  };

  expect(await isOffered()).toBe(true);
  const link = await landingPage();
  const [, encrypted] = /^https:\/\/brand\.example\/wallet\?a=1&mnemonic=([0-9a-f]{1024})$/.exec(link)!;
  expect(await decryptOnLandingPage(encrypted!, bare(privateKey))).toBe(phrase);
  expect(await landingPage()).not.toBe(link);
});

it('offers the way by the last approval, and hands the phrase over only by a new one', async () => {
  identity = approved;
  let answer!: (value?: unknown) => void;
  chain = new Promise((resolve) => (answer = resolve));
  const link = landingPage();

  expect(await isOffered()).toBe(true);
  identity = { ...approved, isApproved: false };
  answer();
  await expect(link).rejects.toThrow();
});

it('asks for a better connection while the chain does not say whether the brand is approved', async () => {
  identity = { ...approved, isApproved: false, isApprovalUnchecked: true };
  expect(await isOffered()).toBe(false);
  await expect(landingPage()).rejects.toSatisfy(isUnanswered);
});

describe('gives nothing to', () => {
  it.each<[string, unknown, boolean]>([
    ['a brand without an identity', { isAuthentic: false }, false],
    ['an identity that was changed on its way', { ...approved, isAuthentic: false }, false],
    ['a brand that is not approved', { ...approved, isApproved: false }, false],
    ['a brand without providers', { ...approved, data: {} }, false],
    ['a wallet without a key', provided({ address: undefined }), true],
    ['a key that is none', provided({ address: 'abcd' }), true],
    ['a key too small for a phrase', provided({ address: bare(newKeys(1024).publicKey) }), true],
    ['what is no address of a page', provided({ url: 'wallet' }), true],
    ['a script', provided({ url: 'javascript:alert(1)' }), true],
  ])('%s', async (_whom, given, offered) => {
    identity = given;

    expect(await isOffered()).toBe(offered);
    await expect(landingPage()).rejects.toThrow();
  });
});

it('gives nothing to a brand that is approved on a test network, as the phrase opens the main networks too', async () => {
  identity = approved;

  expect([await isOffered('norelle'), await isOffered('testnet')]).toEqual([true, false]);
  await expect(service.generateLinkToCustodialWalletLandingPage('0xbrand', 'testnet')).rejects.toThrow();
});

function provided(change: Partial<typeof wallet>): unknown {
  return { ...approved, data: { providers: [{ ...wallet, ...change }] } };
}
