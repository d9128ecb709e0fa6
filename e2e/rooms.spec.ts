import { deployment } from '@zerlin/deployment';
import { MIVEX } from '@zerlin/mivex-sdk';
import type { Phone } from '@zerlin/sandbox/phone';
import { senderOf, type SignedParameters } from '@zerlin/sandbox/services/room-request';
import { describe, expect } from 'vitest';
import { cutOffCode, needSecondTry } from './chunks.ts';
import { journey } from './journey.ts';
import { openOwnBag } from './passport.ts';
import {
  enterPin,
  loaderGone,
  openDeveloperTools,
  openedAddresses,
  otherWallet,
  outlastToasts,
  see,
  tap,
  walletOn,
} from './wallet.ts';

const [rooms] = deployment.rooms.origins;
const clubRoom = { type: 'mivexLink', title: 'The club’s room', url: `${rooms}/app/rooms/7?from=bag#hall` };

const proxyKey = 'ZerlinKeyStore_mivex_proxyWalletPK';
const keyOf = ({ memory }: Phone) => memory.secrets.get(proxyKey) as `0x${string}` | undefined;

/** What the last opened address hands over. */
const handedOver = (phone: Phone) => {
  const { searchParams } = new URL(openedAddresses(phone).at(-1)!);
  return {
    tokens: JSON.parse(searchParams.get('mivex_authorizations')!) as string[],
    key: searchParams.get('mivex_proxyWalletPK') as `0x${string}` | null,
  };
};

describe('A link into the rooms', () => {
  journey('opens them for the wallet, always by the same proxy wallet', async ({ openWallet, sandbox }) => {
    const { phone } = await openOwnBag(openWallet, sandbox, { links: [clubRoom] });

    await phone.page.getByRole('button', { name: clubRoom.title }).dblclick();
    await enterPin(phone);
    await expect.poll(() => openedAddresses(phone)).toHaveLength(1);
    await loaderGone(phone);
    expect(openedAddresses(phone)[0]).toMatch(/^[^?]*\/rooms\/7\?from=bag&mivex_authorizations=[^#]*#hall$/);
    const { tokens, key } = handedOver(phone);
    expect(key).toBe(keyOf(phone));

    // The rooms web app takes over, and the directory accepts it as the wallet's.
    const { bouncer, container, wallets } = MIVEX.fromPrivateKey(key!);
    container.http.httpFetch = sandbox.httpFetch;
    wallets.authorizations = tokens;
    await bouncer.updateMyProfile({ name: 'Anna' });
    const { params } = sandbox.services.rooms.asked()[0]!.body as { params: SignedParameters };
    expect(await senderOf(params)).toBe(await walletOn(phone));

    await phone.page.reload();
    await tap(phone, clubRoom.title);
    await enterPin(phone);
    await expect.poll(() => openedAddresses(phone)).toHaveLength(2);
    expect(handedOver(phone)).toEqual({ tokens, key });
  });

  journey(
    'loads the code for it at the tap, and again after a failure',
    async ({ browser, skip, openWallet, sandbox }) => {
      const { phone } = await openOwnBag(openWallet, sandbox, { links: [clubRoom] });
      const network = await cutOffCode(phone, 'iss of jwt should be the issuer');
      await expect.poll(() => sandbox.services.analytics.events.length, { timeout: 20_000 }).toBeGreaterThan(0); // loaded last
      expect(network.failures).toBe(0);

      await tap(phone, clubRoom.title);
      await enterPin(phone);
      await see(phone, 'Oh noo');
      expect(network.failures).toBe(1);
      await needSecondTry(browser, skip);
      network.heal();
      await loaderGone(phone);
      await tap(phone, clubRoom.title);
      await expect.poll(() => openedAddresses(phone)).toHaveLength(1);
    },
  );

  journey('does not open while the proxy key can’t be read, and keeps the key', async ({ openWallet, sandbox }) => {
    const { phone } = await openOwnBag(openWallet, sandbox, { links: [clubRoom], hasClock: true });
    await tap(phone, clubRoom.title);
    await enterPin(phone);
    await expect.poll(() => openedAddresses(phone)).toHaveLength(1);
    await loaderGone(phone);
    const key = keyOf(phone);

    const plugin = phone.plugins['SecureStorage']!;
    const read = plugin['internalGetItem']!;
    const failing = ({ prefixedKey }: { prefixedKey: string }) => {
      if (prefixedKey === proxyKey) throw new Error('The keystore is locked');
      return read({ prefixedKey });
    };
    const empty = () => ({ data: null }); // as Android answers for what it can't decrypt
    for (const answer of [failing, empty]) {
      plugin['internalGetItem'] = answer;
      await tap(phone, clubRoom.title);
      await see(phone, 'Oh noo');
      await loaderGone(phone);
      await outlastToasts(phone);
      expect([openedAddresses(phone).length, keyOf(phone)]).toEqual([1, key]);
    }
  });

  journey('that only looks like one gets nothing', async ({ openWallet, sandbox }) => {
    const { host } = new URL(rooms);
    const addresses = [
      `https://${host}.forger.localhost/`,
      `https://${host}@forger.localhost/`,
      `https://me:secret@${host}/`,
      `https://${host}:8443/`,
      `http://${host}/`,
      `https://forger.localhost/?to=${rooms}/`,
    ];
    const { phone } = await openOwnBag(openWallet, sandbox, {
      links: addresses.map((url, index) => ({ type: 'mivexLink', title: `Room ${index}`, url })),
    });

    for (const [index, address] of addresses.entries()) {
      await tap(phone, `Room ${index}`);
      await expect.poll(() => openedAddresses(phone)).toEqual(addresses.slice(0, index + 1));
      expect(openedAddresses(phone).at(-1)).toBe(address);
    }
    expect(keyOf(phone)).toBeUndefined();
  });

  journey('does not bring its user there under a stranger’s name', async ({ openWallet, sandbox }) => {
    const url = `${rooms}/app?mivex_proxyWalletPK=0xforged&mivex_authorizations=%5B%22${otherWallet}%22%5D`;
    const { phone } = await openOwnBag(openWallet, sandbox, { links: [{ ...clubRoom, url }] });

    await tap(phone, clubRoom.title);
    await enterPin(phone);
    await expect.poll(() => openedAddresses(phone)).toHaveLength(1);
    expect(openedAddresses(phone)[0]).not.toMatch(/forged|,?0x\w{40}%22%5D/);
    expect(handedOver(phone).key).toBe(keyOf(phone));
  });

  journey('opens them as an ordinary page on the web, which has no key', async ({ openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('mainnet');
    const content = { ...products.bag, externalContents: [clubRoom] };
    const { id, passphrase } = await mint({ content, owner: otherWallet });
    const phone = await openWallet('browser', { host: 'mainnet.localhost', path: `/${id},${passphrase}` });

    const opened = phone.page.context().waitForEvent('request', (request) => request.url().startsWith(rooms!));
    await tap(phone, clubRoom.title);
    expect((await opened).url()).toBe(clubRoom.url.replace(/#.*/, ''));
  });
});

journey('The developer tools open the lounge', async ({ openWallet }) => {
  const phone = await openWallet('android');
  await openDeveloperTools(phone);

  await tap(phone, 'Link to MIVEX');
  await expect.poll(() => openedAddresses(phone)).toHaveLength(1);
  expect(openedAddresses(phone)[0]).toContain(`${rooms}/app/lounges/10/thebar?mivex_authorizations=`);
  expect(handedOver(phone).tokens).toHaveLength(1);
});
