/*
 * Tests the saved state at two levels. The first group starts whole sandboxes from a state file
 * and looks at them through a wallet, and the second writes, spoils and reloads a file with State
 * alone. The helpers register their own cleanup with the running test, so they must be called from
 * within one.
 */
import { Zerlin, type Store } from '@zerlin/zerlinjs';
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { toHex } from 'viem';
import { describe, expect, it, onTestFinished } from 'vitest';
import { startSandbox, type Sandbox } from './index.ts';
import { State } from './state.ts';

function temporaryFile(): string {
  const folder = mkdtempSync(join(tmpdir(), 'sandbox-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The folder named saved does not exist yet, so the first save has to create it.
  return join(folder, 'saved', 'state');
}

async function start(stateFile: string, port?: number): Promise<Sandbox> {
  const sandbox = await startSandbox({ stateFile, port });
  // Also runs for a sandbox that the test has stopped itself, so stop must bear a second call.
  onTestFinished(() => sandbox.stop());
  return sandbox;
}

const portOf = ({ url }: Sandbox): number => Number(new URL(url).port);

describe('A sandbox with a state file', () => {
  it('is the same after a kill, for a wallet that kept its cache', async () => {
    // Outlives both wallets, as a browser's storage would. Reads return clones, so a wallet cannot
    // alter the cache by changing what it got.
    const cache = new Map<string, unknown>();
    const store: Store = {
      hasItem: async (key) => cache.has(key),
      getStoreItem: async (key) => structuredClone(cache.get(key)),
      setStoreItem: async (key, value) => cache.set(key, value),
    };
    // The key is the same at each call, so the wallet opened after the restart owns what the
    // earlier one requested.
    const openWallet = async ({ httpFetch }: Sandbox) =>
      (await new Zerlin().setStore(store).init('testnet', { httpFetch })).fromPrivateKey(toHex('owner', { size: 32 }));
    const genuine = { content: { isAuthentic: true }, issuer: { isIdentityAuthentic: true } };

    const file = temporaryFile();
    const first = await start(file);
    const [watch, bag] = [await first.sample('testnet', 'model'), await first.sample('testnet', 'pictures')];
    first.services.drive.put('backup.json');
    const before = await openWallet(first);
    expect(await before.methods.getCertificate(bag.id, bag.passphrase)).toMatchObject(genuine); // caches the brand
    await before.methods.requestCertificateOwnership(watch.id, watch.passphrase);
    copyFileSync(file, `${file}-at-kill`); // nothing that stop() might still save counts
    await first.stop();

    // Takes the port of the first sandbox, since on another one the state would count as outdated,
    // as the next test shows.
    const second = await start(`${file}-at-kill`, portOf(first));
    const newWatch = await (await second.brand('testnet')).mint();
    const { methods } = await openWallet(second);

    expect(await methods.getCertificate(newWatch.id, newWatch.passphrase)).toMatchObject({
      ...genuine,
      isRequestable: true,
    });
    // One entry, since an array must match in length too: the watch was requested before the kill,
    // while newWatch is not requested until later.
    expect(await methods.getMyCertificates({ content: true, issuer: true, owner: true }, true)).toMatchObject([
      { ...genuine, owner: { isOwner: true } },
    ]);
    // Asks for exactly two transfers, whatever they contain.
    expect(await methods.getCertificate(watch.id, undefined, { events: true })).toMatchObject({
      events: { transfer: [{}, {}] },
    });
    await methods.requestCertificateOwnership(newWatch.id, newWatch.passphrase);
    expect(await second.sample('testnet', 'model')).toEqual(watch);
    expect(await second.sample('testnet', 'pictures')).toEqual(bag);
    expect(second.services.drive.named('backup.json')).toHaveLength(1);
  });

  it('does not start twice on one port, and begins anew on another', async () => {
    const file = temporaryFile();
    const first = await start(file);
    first.services.drive.put('backup.json');

    // The first sandbox is still running and holds its port.
    await expect(start(file, portOf(first))).rejects.toMatchObject({ code: 'EADDRINUSE' });
    expect((await start(file)).stateLoaded).toBe('outdated');
  });
});

describe('A state file', () => {
  const rewrite = (change: (bytes: Buffer) => Uint8Array) => (file: string) =>
    writeFileSync(file, change(readFileSync(file)));

  // A gzip file ends in eight bytes of checksum and length, so cutting nine also takes one byte of
  // the data. Byte 20 lies behind the ten-byte header, and flipping its lowest bit spoils the
  // content.
  it.each([
    { what: 'untouched', loaded: 'yes', kept: [['b', 2n]] },
    { what: 'of another version', version: '2', loaded: 'outdated' },
    { what: 'cut short', change: rewrite((bytes) => bytes.subarray(0, -9)), loaded: 'damaged' },
    { what: 'changed in one byte', change: rewrite((bytes) => bytes.with(20, bytes[20]! ^ 1)), loaded: 'damaged' },
    { what: 'deleted', change: (file: string) => rmSync(dirname(file), { recursive: true }), loaded: 'missing' },
  ])('that is $what: $loaded', ({ version = '1', change, loaded, kept = [] }) => {
    const file = temporaryFile();
    // Three changes, each saved at once, leave just b with 2n. The values are bigints, which JSON
    // could not store.
    new State(file, '1').map('prices').set('a', 1n).set('b', 2n).delete('a');
    change?.(file);

    const state = new State(file, version);
    state.map('other').set('c', 3); // saving must not drop a map that nobody has opened yet

    expect(state.loaded).toBe(loaded);
    // Reads what the second State has saved. That is a whole file of the expected version even
    // where the earlier one was damaged or missing, so it loads, and prices is empty unless the
    // earlier file was accepted.
    const next = new State(file, version);
    expect([next.loaded, [...next.map('prices')]]).toEqual(['yes', kept]);
  });
});
