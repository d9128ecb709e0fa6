/*
 * Checks how a certificate's history is read when servers, identities or contents fail, are slow
 * or are missing. The tests share one world: the brand mints and records events on the chain,
 * `issuer` plays the server and can be told to fail or to answer differently, and `events` reads
 * as an unrelated wallet. Request logs of `issuer` and `chain.front` show what a read asked for,
 * so tests clear them where earlier requests would count. The time limits are tested with fake
 * timers.
 */
import type { Address } from 'viem';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ServiceRequest } from '@zerlin/sandbox/server';
import { walletsOn } from '../../../../../test/chain.ts';
import { startWorld } from '../../../../../test/world.ts';

const { sandbox, brand, builder, issuer, chain } = await startWorld();
/**
 * Tests that break the published identity take a new reader, since the shared one may have read
 * that identity already.
 */
const newReader = () => builder.fromRandomMnemonic()['services'].events;
const events = newReader();

describe('An issuer’s event on a certificate', () => {
  it('is listed oldest first, in the reader’s language, even while pending', async () => {
    const certificate = await brand.mint();
    const waiting = await brand.event(certificate);
    const now = Math.floor(Date.now() / 1000);
    // Puts the second event 100 seconds later, so that the order by time is certain. The accepted
    // list is read before the pending one, so without sorting the result would be [accepted,
    // waiting].
    await chain.setTime(now + 100);
    const accepted = await brand.event(certificate, { accepted: true });

    const noted = await events.getCertificateZerlinEvents({
      certificateId: certificate.id,
      passphrase: certificate.passphrase,
      query: { zerlinEvents: true, advanced: { languages: ['fr'] } },
    });

    expect(noted.map(({ zerlinEventId, pending }) => [Number(zerlinEventId), pending])).toEqual([
      [waiting, true],
      [accepted, false],
    ]);
    expect(noted[1]!.timestamp).toBeGreaterThanOrEqual(now + 100);
    const { data, raw, isAuthentic } = noted[0]!.content;
    expect(isAuthentic).toBe(true);
    // Only `data` is translated; `raw` keeps the text as the issuer stored it.
    expect([data, raw]).toMatchObject([{ title: 'Révisée à l’atelier' }, { title: 'Serviced in the workshop' }]);
  });

  it('stays in the list without its content when the server does not give that', async () => {
    const { id: certificateId, passphrase, link } = await brand.mint();
    await brand.event({ id: certificateId, passphrase, link });
    issuer.fail('event.read', 500);

    const [event] = await events.getCertificateZerlinEvents({ certificateId, passphrase });

    expect(event).toMatchObject({ pending: true, issuer: { isIdentityVerified: true } });
    // `toEqual` ignores keys that are undefined, so `data`, `imprint` and `raw` may be present
    // without a value.
    expect(event!.content).toEqual({ isAuthentic: false, isUnchecked: true });
  });

  it.each([
    ['names no schema', () => ({ title: 'Repaired' })],
    ['is a number', () => 5],
    ['does not fit its schema', () => ({ ...brand.products.watch, medias: 5 })],
  ])('leaves the other events readable when its content %s', async (_, content) => {
    const { id: certificateId, passphrase, link } = await brand.mint();
    await brand.event({ id: certificateId, passphrase, link }, { accepted: true });
    const eventId = await brand.event({ id: certificateId, passphrase, link });
    // Replaces the stored content once the event is on the chain, so only the server's answer
    // changes and the recorded imprint stays.
    issuer.keep(chain.network, 'event', { certificateId, eventId }, content());

    const noted = await events.getCertificateZerlinEvents({ certificateId, passphrase });

    // The accepted event comes first: it was recorded earlier, and for equal timestamps the stable
    // sort keeps the accepted list ahead of the pending one.
    expect(noted.map(({ content }) => content)).toMatchObject([
      { isAuthentic: true },
      { isAuthentic: false, data: undefined },
    ]);
  });

  it('is asked of the server that the query names', async () => {
    const { id: certificateId, passphrase, link } = await brand.mint();
    await brand.event({ id: certificateId, passphrase, link });
    const rpcURI = `${sandbox.url}/sandbox/issuer/mumbai`;

    await events.getCertificateZerlinEvents({ certificateId, passphrase, query: { issuer: { rpcURI } } });

    // The path tells the server of the query apart from the one that the issuer publishes.
    expect(issuer.asked('event.read')).toMatchObject([{ path: '/mumbai' }]);
  });

  it('is gone when the owner refuses it, and only the owner can', async () => {
    const owner = builder.fromRandomMnemonic();
    const certificate = await brand.mint({ owner: owner.address as Address });
    const eventId = await brand.event(certificate);
    const { refuseZerlinEvent, acceptZerlinEvent } = builder.fromRandomMnemonic().methods;

    // The strangers try first, while the event is still pending. Their failure therefore comes
    // from who they are, and the owner's refusal afterwards still finds the event.
    await expect(refuseZerlinEvent(eventId)).rejects.toMatchObject({ receipt: { status: false } });
    await expect(acceptZerlinEvent(eventId)).rejects.toMatchObject({ receipt: { status: false } });
    await owner.methods.refuseZerlinEvent(eventId);

    expect(await events.getCertificateZerlinEvents({ certificateId: certificate.id })).toEqual([]);
  });

  it('is neither listed nor requested when the issuer names no server', async () => {
    const certificate = await brand.mint();
    await brand.event(certificate);
    // The identity can still be read but names no server, which gives an empty history. A failed
    // read, as in the next test, leaves open whether there is a server, and the events stay
    // listed.
    issuer.fail('/published/*', () => ({ ...brand.identity, rpcEndpoint: undefined }));

    expect(await newReader().getCertificateZerlinEvents({ certificateId: certificate.id })).toEqual([]);
    expect(issuer.asked('event.read')).toEqual([]);
  });

  it('is listed, with an unchecked content, while the issuer’s identity can’t be read', async () => {
    const certificate = await brand.mint();
    await brand.event(certificate);
    issuer.fail('/published/*', 500);

    const noted = await newReader().getCertificateZerlinEvents({ certificateId: certificate.id });

    // The failed identity also fails the lookup of the server, which each content read awaits, so
    // the content counts as unchecked.
    expect(noted).toMatchObject([{ pending: true, content: { isAuthentic: false, isUnchecked: true } }]);
  });
});

it('On a network without the event contract, the history has its transfers and no events', async () => {
  const { id } = await brand.mint();
  const contractAdresses = { ...chain.addresses, eventZerlin: '' };
  const wallets = await walletsOn(chain, {
    httpFetch: sandbox.httpFetch,
    protocolConfiguration: { contractAdresses, chainId: chain.chainId },
  });

  const query = { events: true, zerlinEvents: true };
  const certificate = await wallets.fromRandomMnemonic().methods.getCertificate(id, undefined, query);

  // The missing contract gives an empty list and not a failure, and the transfer is still read.
  expect(certificate.events).toMatchObject({
    transfer: [{ returnValues: { _tokenId: String(id) } }],
    zerlinEvents: [],
  });
});

describe('A long history', () => {
  const subjectOf = ({ body }: ServiceRequest) =>
    (body as { params: { certificateId: number; eventId: string } }).params;
  const documentOf = (request: ServiceRequest) => issuer.kept(chain.network, 'event', subjectOf(request));

  it('is read whole, a few events at a time, and what is authentic is not requested again', async () => {
    const { id: certificateId, passphrase, link } = await brand.mint();
    const ids: number[] = [];
    // Fifty is more than twice the limit of 20 reads at once, so a reader without a limit would
    // push `most` above it.
    while (ids.length < 50) ids.push(await brand.event({ id: certificateId, passphrase, link }));
    let [underWay, most] = [0, 0];
    issuer.fail('event.read', async (request) => {
      most = Math.max(most, ++underWay);
      // Keeps each request open for a turn of the event loop. Without this pause a request would
      // end before the next one is counted, and `most` would stay at 1.
      await new Promise(setImmediate);
      underWay--;
      return documentOf(request);
    });
    // Drops the requests made while minting and recording, so that the count below covers this one
    // read.
    chain.front.forget();

    const history = await events.getCertificateZerlinEvents({ certificateId, passphrase });

    expect(history.map(({ zerlinEventId, content }) => [Number(zerlinEventId), content.isAuthentic])).toEqual(
      ids.map((id) => [id, true]),
    );
    expect(most).toBeLessThanOrEqual(20);
    // One query by certificate gives the times of all 50 events, instead of one query for each.
    expect(chain.front.asked('eth_getLogs')).toHaveLength(1);
    issuer.forget();
    expect(await events.getCertificateZerlinEvents({ certificateId, passphrase })).toEqual(history);
    // The brand's contents were authentic and went into the cache, so the second read takes them
    // from there.
    expect(issuer.asked('event.read')).toEqual([]);
  });

  it('does not wait long for the events of strangers', async () => {
    const certificate = await brand.mint();
    const stranger = await sandbox.brand('testnet', 'unapproved');
    // These two are recorded before the brand's event, so they come first in the history although
    // their contents are read last.
    const strange = [await stranger.event(certificate), await stranger.event(certificate)];
    await brand.event(certificate);
    // The strangers' requests get a promise that never settles, so only the time limit can end
    // them.
    issuer.fail('event.read', (request) =>
      strange.includes(Number(subjectOf(request).eventId)) ? new Promise(() => undefined) : documentOf(request),
    );
    // `performance.now()` stays real, so the time left for each read is worked out as usual and
    // only the timeout waits for the fake clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());

    const history = newReader().getCertificateZerlinEvents({ certificateId: certificate.id });
    // The strangers' requests go out after the brand's is done. Advancing the clock sooner would
    // miss their timers, which would not be set yet.
    await expect.poll(() => issuer.asked('event.read')).toHaveLength(3);
    // Passes the strangers' limit of 3000 but not the 18,000 that the brand and approved issuers
    // get.
    vi.advanceTimersByTime(6000);

    const unread = { isAuthentic: false, isUnchecked: true };
    expect((await history).map(({ content }) => content)).toMatchObject([unread, unread, { isAuthentic: true }]);
  });

  it('does not wait long for the identity of a former owner', async () => {
    const stranger = await sandbox.brand('testnet', 'unapproved');
    const { address } = stranger.account;
    const { id: certificateId } = await brand.mint({ owner: address });
    issuer.fail('/published/*', 'silent');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());

    const transfers = newReader().getCertificateTransferEvents({ certificateId });
    // The reads must be under way before the clock moves, since a timer set afterwards would not
    // fire.
    await expect.poll(() => issuer.asked('/published/*').length).toBeGreaterThan(1);
    // More than the 8000 that all identities of the transfers share.
    vi.advanceTimersByTime(10_000);

    // The last transfer went to the stranger. It stays in the list with its address, and the
    // identity that gave no answer is marked as unchecked.
    expect((await transfers).at(-1)!.identity).toMatchObject({ address, isAuthentic: false, isUnchecked: true });
  });
});
