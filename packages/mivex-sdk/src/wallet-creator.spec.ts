// @vitest-environment jsdom
import { toHex } from 'viem';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MIVEX } from './mivex.ts';
import { signerDecoder } from './wallet/token.ts';
import { clearWallet, createOrRetrieveWallet, type ProxyKeyStore } from './wallet-creator.ts';

const anna = `0x${'1'.repeat(64)}`;
const ben = `0x${'2'.repeat(64)}`;
const [addressOfAnna, addressOfBen] = [anna, ben].map((key) => signerDecoder(key).address);

class KeyStore implements ProxyKeyStore {
  key?: string;
  get = vi.fn(async () => this.key);
  set = async (_name: string, key: string) => (this.key = key);
  remove = async () => (this.key = undefined);
}

const storedAuthorizations = () => JSON.parse(localStorage.getItem('mivex_authorizations') ?? 'null') as string[];

describe('The device’s proxy wallet', () => {
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.spyOn(console, 'error').mockReturnValue();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
    localStorage.clear();
  });

  it('is created once, and keeps the authorizations of a week', async () => {
    const store = new KeyStore();
    const [first, other] = await Promise.all([createOrRetrieveWallet(store), createOrRetrieveWallet(store)]);
    expect(other.privateKey).toBe(first.privateKey);
    await first.wallets.addWalletFromPrivateKey(anna);
    const [token] = first.wallets.authorizations;

    vi.advanceTimersByTime(7 * 86_400_000);
    const { wallets } = await createOrRetrieveWallet(store);
    await wallets.addWalletFromPrivateKey(anna);
    await wallets.addWalletFromPrivateKey(ben);
    expect(wallets.authorizations).toEqual([token, expect.any(String)]);
    expect(wallets.authorizedAddresses).toEqual([addressOfAnna, addressOfBen]);
    expect((await wallets.checkBlockchainWalletAuthorizations()).isAuthorized).toBe(true);

    vi.advanceTimersByTime(1);
    expect((await createOrRetrieveWallet(store)).wallets.authorizations).toEqual([]);
    expect(storedAuthorizations()).toBeNull();
    expect(JSON.stringify(localStorage)).not.toContain(store.key);
  });

  it('is not replaced when its key can’t be read', async () => {
    const store = new KeyStore();
    const { privateKey } = await createOrRetrieveWallet(store);
    store.get.mockRejectedValueOnce(new Error('The keystore is locked'));

    await expect(createOrRetrieveWallet(store)).rejects.toThrow('The keystore is locked');
    expect((await createOrRetrieveWallet(store)).privateKey).toBe(privateKey);
  });

  it('moves from the local storage of earlier versions to the store', async () => {
    localStorage.setItem('mivex_proxyWalletPK', anna);
    const store = new KeyStore();

    expect((await createOrRetrieveWallet(store)).privateKey).toBe(anna);
    expect([store.key, localStorage.getItem('mivex_proxyWalletPK')]).toEqual([anna, null]);
  });

  it('has another address and no authorizations after it was cleared', async () => {
    const store = new KeyStore();
    const { wallets } = await createOrRetrieveWallet(store);
    await wallets.addWalletFromPrivateKey(anna);

    const cleared = await clearWallet(store);
    expect(cleared.wallets.address).not.toBe(wallets.address);
    expect(cleared.wallets.authorizations).toEqual([]);
  });

  it('keeps more authorizations than a server takes, and sends it the first', async () => {
    const { wallets } = await createOrRetrieveWallet(new KeyStore());
    for (let key = 1; key <= 51; key++) await wallets.addWalletFromPrivateKey(toHex(key, { size: 32 }));

    const restored = MIVEX.fromPrivateKey(wallets.privateKey);
    expect(restored.wallets.authorizations).toEqual(wallets.authorizations);
    const request = await restored.payloadService.hydratePayloadParameters({});
    const { blockchainWallets } = await restored.payloadService.verifyPayloadSignatures(request);
    expect(blockchainWallets).toEqual(wallets.authorizedAddresses.slice(0, 50));
  });

  it('believes no stored list that was tampered with', async () => {
    const store = new KeyStore();
    const { wallets } = await createOrRetrieveWallet(store);
    await wallets.addWalletFromPrivateKey(anna);
    const [good] = wallets.authorizations as [string];
    const [header, , signature] = good.split('.');
    const claim = btoa(JSON.stringify({ iss: addressOfBen, sub: wallets.address, exp: Date.now() * 2 }));
    const { wallets: thief } = await clearWallet(new KeyStore());
    await thief.addWalletFromPrivateKey(ben);

    for (const forged of [
      'no list',
      '{"length":1}',
      '[null]',
      JSON.stringify([good, `${header}.${claim}.${signature}`]),
      JSON.stringify([good, ...thief.authorizations]), // for another proxy wallet
    ]) {
      localStorage.setItem('mivex_authorizations', forged);
      expect((await createOrRetrieveWallet(store)).wallets.authorizations).toEqual([]);
      expect(storedAuthorizations()).toBeNull();
    }
  });

  it('hands itself over in a link, after what the link already has', async () => {
    const { wallets, privateKey } = await createOrRetrieveWallet(new KeyStore());
    const link = (url: string) => wallets.createAuthLink(url);

    expect(link('https://rooms.example/a?b=c d#e')).toBe(
      `https://rooms.example/a?b=c+d&mivex_authorizations=%5B%5D&mivex_proxyWalletPK=${privateKey}#e`,
    );
    await wallets.addWalletFromPrivateKey(anna);
    const carried = new URL(link('https://rooms.example')).searchParams.get('mivex_authorizations');
    expect(JSON.parse(carried!)).toEqual(wallets.authorizations);
    expect(() => link('/a')).toThrow();
  });
});
