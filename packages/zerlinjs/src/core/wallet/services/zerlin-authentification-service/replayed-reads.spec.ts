/*
 * Plays a stranger who reuses on one network an id that the wallet already holds on mainnet, then
 * repeats what his server received at the genuine issuer's server. An empty result of `stolen`
 * means that no received request opened anything there. The other tests check that the protection
 * does not block honest issuers and costs approved ones no extra requests. All tests share one
 * sandbox and the `mainNetworks` mocks, whose calls are cleared after each test.
 */
import { startSandbox } from '@zerlin/sandbox';
import type { Address } from 'viem';
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Zerlin, type ZerlinWalletBuilder } from '../../../../index.ts';

const sandbox = await startSandbox();
const { issuer } = sandbox.services;
/**
 * The mocks record which networks the guard opens. `init` passes this same object on, which works
 * because the functions run only after it is assigned. The testnet is left out, so approval there
 * does not spare an issuer the check.
 */
const mainNetworks = { mainnet: vi.fn(() => init('mainnet')), polygon: vi.fn(() => init('polygon')) };
const genuine = await sandbox.brand('mainnet');

type Tested = 'mainnet' | 'polygon' | 'testnet';

function init(network: Tested): Promise<ZerlinWalletBuilder> {
  return new Zerlin().init(network, { httpFetch: sandbox.httpFetch, mainNetworks });
}

/** A new wallet on a network. */
async function newOwner(network: Tested) {
  // A fresh wallet for each call owns nothing yet, so certificates of earlier tests can't
  // influence the guard.
  const wallet = (await init(network)).fromRandomMnemonic();
  const read = async (id: number) => {
    const { content, events } = await wallet.methods.getCertificate(id, undefined, {
      content: true,
      zerlinEvents: true,
    });
    return { content, events: events?.zerlinEvents?.map((event) => event.content) };
  };
  return { owner: wallet.address as Address, read, ...wallet.methods };
}

/** What the genuine issuer's server gives to a stranger who repeats there what his own server received. */
async function stolen(network: Tested, method: 'certificate.read' | 'message.read'): Promise<unknown[]> {
  const received = issuer.asked().filter(({ path }) => path === `/${network}`);
  const answers = received.map(async ({ body }) => {
    // Only the method is replaced; the credentials stay as received. So a signature obtained for
    // one kind of read is also tried for the other.
    const data = { ...(body as object), method };
    const answer = await sandbox.httpFetch('/sandbox/issuer/mainnet', { method: 'POST', data });
    return (answer as { result?: unknown }).result;
  });
  // A refusal has no `result` and drops out, leaving only the answers that opened something.
  return (await Promise.all(answers)).filter(Boolean);
}

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});
afterEach(async () => {
  vi.clearAllMocks();
  await sandbox.calm();
});
afterAll(() => sandbox.stop());

describe('A stranger who reuses an id of another network', () => {
  it.each([
    ['one that is not approved', 'polygon', 'unapproved'],
    ['one that is approved on a test network', 'testnet', 'tampered'],
  ] as const)('gets no signed read that opens the genuine certificate: %s', async (_, network, kind) => {
    const { owner, read } = await newOwner(network);
    // The genuine certificate comes first, and the stranger then mints its id for the same owner
    // on his network. The guard finds the id on mainnet under another issuer and refuses to sign.
    const { id } = await genuine.mint({ owner });
    const stranger = await sandbox.brand(network, kind);
    await stranger.event(await stranger.mint({ id, owner }));

    const { content, events } = await read(id);

    expect(await stolen(network, 'certificate.read')).toEqual([]);
    // The refused signature does not make the read fail: the certificate is still returned,
    // without data and marked as unchecked.
    expect(content).toMatchObject({ data: undefined, isUnchecked: true });
    expect(events).toMatchObject([{ data: undefined, isUnchecked: true }]);
  });

  it('gets none that opens a genuine message', async () => {
    const { owner, getMessage } = await newOwner('polygon');
    const messageId = await genuine.send(await genuine.mint({ owner }));
    const { account, mint, products } = await sandbox.brand('polygon', 'unapproved');
    const { methods } = (await init('polygon')).fromPrivateKey(account.privateKey);
    const { id: certificateId } = await mint({ owner });
    // The certificate's id is the stranger's own and only the message id is copied, so checking
    // the certificate alone would find nothing. The guard has to look up the message on mainnet,
    // and from it the certificate and its issuer.
    await methods.createMessage({ messageId, certificateId, content: products.watch });

    // Whether the read fails is irrelevant here; what counts is what the stranger's server
    // received.
    await getMessage({ messageId }).catch(() => undefined);

    expect(await stolen('polygon', 'message.read')).toEqual([]);
  });
});

describe('The private content of an honest issuer that is not approved', () => {
  it('can be read, with its events and messages, also if it uses the id on two networks', async () => {
    const { owner, read, getMessage } = await newOwner('polygon');
    // The wallet owns this id on both networks, but under the same issuer address, which the guard
    // accepts.
    const { id } = await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner });
    const { mint, event, send } = await sandbox.brand('polygon', 'unapproved');
    const certificate = await mint({ id, owner });
    await event(certificate);
    const messageId = await send(certificate);

    expect(await read(id)).toMatchObject({ content: { isAuthentic: true }, events: [{ isAuthentic: true }] });
    expect(await getMessage({ messageId })).toMatchObject({ content: { isAuthentic: true } });
  });

  it('waits while another network can’t be asked, and the published content is shown', async () => {
    const { owner, read } = await newOwner('polygon');
    const { mint } = await sandbox.brand('polygon', 'unapproved');
    const [open, closed] = [await mint({ owner, published: true }), await mint({ owner })];
    const { front } = await sandbox.chain('mainnet');
    // The guard of a polygon wallet asks mainnet, so this outage makes the check reject instead of
    // answering that nothing was found.
    front.fail('eth_call', 500);

    expect(await read(open.id)).toMatchObject({ content: { isAuthentic: true } });
    expect(await read(closed.id)).toMatchObject({ content: { data: undefined, isUnchecked: true } });
    expect(issuer.asked('update.read')).toEqual([]);

    front.heal();
    // Passes right after the outage only if the failed check was not kept for the guard's
    // ten-second lifetime.
    expect(await read(closed.id)).toMatchObject({ content: { isAuthentic: true } });
  });
});

it('An approved issuer’s content is read without asking another network', async () => {
  const { owner, read } = await newOwner('mainnet');
  const { id } = await genuine.mint({ owner });

  expect(await read(id)).toMatchObject({ content: { isAuthentic: true } });
  // Approval on the wallet's own main network ends the check before any other network is opened.
  expect(mainNetworks.polygon).not.toHaveBeenCalled();
});
