import type { Network } from '@zerlin/deployment';
import { openBrand, type Brand, type Certificate } from './brand/brand.ts';
import { brandKinds, partners, type BrandKind } from './brand/identities.ts';
import { mediaHost } from './brand/media.ts';
import { fakeScannerCertificates, mintSample, type Sample } from './brand/samples.ts';
import { startChains, type ChainName, type ChainOf, type NetworkChain, type PlainChain } from './chain/index.ts';
import { SampleShelf } from './sample-shelf.ts';
import { samplesPage } from './samples-page/index.ts';
import { startServer, type Service, type ServiceRequest } from './server.ts';
import { Analytics } from './services/analytics.ts';
import { BadgeService, identityApi } from './services/badges.ts';
import { brandRequests } from './services/brand-requests.ts';
import { BrandTransfers } from './services/brand-transfers.ts';
import { Bridge } from './services/bridge.ts';
import { CaptchaHost } from './services/captcha.ts';
import { chainList } from './services/chain-list.ts';
import { ContactFormHost } from './services/contact-form.ts';
import { contractAddresses } from './services/contract-addresses.ts';
import { countryLookup } from './services/countries.ts';
import { CustodialService } from './services/custodial.ts';
import { Drive } from './services/drive.ts';
import { ErrorReports } from './services/error-reports.ts';
import { faucet } from './services/faucet.ts';
import { gasStation } from './services/gas-station.ts';
import { hallmarkAuthority } from './services/hallmark.ts';
import { ImageRecognition } from './services/image-recognition.ts';
import { IndexingApi } from './services/indexing.ts';
import { IssuerServer } from './services/issuer.ts';
import { Dispatcher, PartnerLinkResolver, RedirectServer, demoServer } from './services/links.ts';
import { OcrService } from './services/ocr.ts';
import { addMultichainRoutes } from './services/multichain.ts';
import { OneToManyService, oneToManyPath } from './services/one-to-many.ts';
import { partnerServer } from './services/partner.ts';
import { priceServer } from './services/prices.ts';
import { Relay } from './services/relay.ts';
import { resellerSite } from './services/reseller.ts';
import { RoomDescriptions } from './services/room-descriptions.ts';
import { RoomDirectory, RoomsMetadata } from './services/room-directory.ts';
import { RoomServer } from './services/room-server.ts';
import { schemaHost } from './services/schemas.ts';
import { senderSites } from './services/sender-sites.ts';
import { shareServer } from './services/share.ts';
import { TokenService } from './services/tokens.ts';
import { hashOfSources, State } from './state.ts';
import { webApp } from './web-app.ts';

export type { Brand, Certificate, NetworkChain, PlainChain, Sample };
export type Sandbox = Awaited<ReturnType<typeof startSandbox>>;

/** For a sandbox that survives a restart. Without these it takes a free port and leaves nothing behind. */
interface Persistence {
  /** Must be the same at each start: it is part of the addresses in documents and on the chains. */
  port?: number;
  /** Where the web edition is served, for the links of the samples page. */
  webPort?: number;
  stateFile?: string;
}

/**
 * The outside world of the wallet on this machine, for one test run or for `npm start`.
 *
 *     const sandbox = await startSandbox();
 *     const brand = await sandbox.brand('testnet');
 *     const watch = await brand.mint();
 *     sandbox.services.issuer.fail('update.read', 500);
 *     const wallet = new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch });
 *     await sandbox.stop();
 *
 * Chains, brands and sample certificates are created on first use.
 */
export async function startSandbox({ port, webPort, stateFile }: Persistence = {}) {
  const server = await startServer(port); // fails if the port is taken, which keeps a second process off the file
  const state = new State(stateFile, stateFile && `${server.url} ${hashOfSources()}`);
  const chains = startChains(server, state);
  const addressOf = (service: string): string => `${server.url}/sandbox/${service}`;
  const media = (file: string): string => `${addressOf('media')}/${file}`;

  const running: NetworkChain[] = [];
  const used = state.map<Network>('used networks');
  const chain = memoize(async (network: Network) => {
    const started = await chains.of(network);
    running.push(started);
    used.set(network, network);
    return started;
  });
  // Includes those of an earlier start, whose certificates the indexing API must still list.
  const chainsInUse = (): Promise<NetworkChain[]> => Promise.all([...used.values()].map((network) => chain(network)));
  const registered = state.map<true>('registered brands');
  const brandOfKind = memoize(async (network: Network, kind: BrandKind) =>
    openBrand(kind, {
      chain: await chain(network),
      server: services.issuer,
      serverUrl: addressOf('issuer'),
      media,
      sharedLink: services.oneToMany.link(network),
      registered,
    }),
  );
  const brand = (network: Network, kind: BrandKind = 'approved'): Promise<Brand> => brandOfKind(network, kind);

  const ownerOf = async (network: Network, id: number): Promise<unknown> =>
    (await chain(network)).read('smartAsset', 'ownerOf', [id]);
  const issuerOf = async (network: Network, { id }: Certificate): Promise<Brand> => {
    const issuer = await (await chain(network)).read('smartAsset', 'issuerOf', [id]);
    const brands = await Promise.all(brandKinds.map((kind) => brand(network, kind)));
    return brands.find(({ account }) => account.address === issuer)!;
  };
  const samples = new SampleShelf(state, {
    mint: (network, name) => mintSample(name, (kind) => brand(network, kind)),
    ownerOf,
  });

  // The certificate that the browser's fake scanner returns is minted before a wallet gets the contract addresses.
  const chainWithScannerCertificate = memoize(async (network: Network) => {
    const scanned = fakeScannerCertificates[network];
    const isMissing = scanned && !(await ownerOf(network, scanned.id).catch(() => undefined));
    if (isMissing) await (await brand(network)).mint(scanned);
    return chain(network);
  });

  const tokens = new TokenService();
  const transfers = new BrandTransfers();
  const issuer = new IssuerServer(chain, state, transfers);
  const services = {
    analytics: new Analytics(),
    api: identityApi(media, (network) => Promise.all(partners.map((kind) => brand(network, kind)))),
    badges: new BadgeService(state, media),
    bridge: new Bridge(server.http, '/sandbox/bridge'),
    captcha: new CaptchaHost(),
    'chain-list': chainList(addressOf),
    contact: new ContactFormHost(),
    contracts: contractAddresses(chainWithScannerCertificate, addressOf('gas-station')),
    countries: countryLookup(),
    custodial: new CustodialService(state),
    demo: demoServer(async (): Promise<Certificate> => (await brand('mainnet')).mint()),
    dispatcher: new Dispatcher(addressOf('dispatcher'), tokens),
    drive: new Drive(state),
    errors: new ErrorReports(),
    exchange: webApp('exchange-app'),
    faucet: faucet(chain),
    'gas-station': gasStation(),
    hallmark: hallmarkAuthority(),
    indexing: new IndexingApi(chain, running),
    issuer,
    media: mediaHost(),
    ocr: new OcrService(),
    oneToMany: new OneToManyService(state, { brand, chain, issuer, transfers, origin: server.url }),
    partner: partnerServer(),
    prices: priceServer(),
    redirects: new RedirectServer(addressOf('redirects')),
    relay: new Relay(server.http, '/sandbox/relay'),
    reseller: resellerSite(chain),
    roomDescriptions: new RoomDescriptions(state, chain, addressOf('roomDescriptions')),
    rooms: new RoomDirectory(),
    'rooms-metadata': new RoomsMetadata(),
    roomServer: new RoomServer(server.http, addressOf('roomServer')),
    schemas: schemaHost(),
    'sender-sites': senderSites(),
    share: shareServer(),
    'share/partnersLinks': new PartnerLinkResolver(),
    'share/zozidlink': new ImageRecognition(),
    tokens,
    wallet: brandRequests(),
  };
  addMultichainRoutes(services.indexing, chainsInUse, services.issuer);
  for (const [name, service] of Object.entries(services)) server.add(`/sandbox/${name}`, service);
  server.add('/sandbox/indexing/report', services.indexing); // the path that the certificate SDK uses
  server.add('/sandbox/earlier-schemas', services.schemas);
  server.add(oneToManyPath, services.oneToMany);
  server.add('/sandbox/dapp', webApp('connected-app'));
  server.add('/sandbox/samples', samplesPage(samples, services.issuer, services.badges, issuerOf, webPort));
  const outside = (): Service[] => [...Object.values(services), ...chains.running.map(({ front }) => front)];

  return {
    url: server.url,
    stateLoaded: state.loaded,
    services,
    /** A network's chain, or `ethereum`, which has none of the protocol's contracts. */
    chain: <Name extends ChainName>(name: Name): Promise<ChainOf<Name>> =>
      name === 'ethereum' ? chains.of(name) : (chain(name) as Promise<ChainOf<Name>>),
    /** The approved brand, one that the maker has not approved, or one whose server is unreachable. */
    brand,
    /** What the approved brand transfers by itself, after a claim at its server. */
    transfers,
    /** The sample certificate of this name, minted once. */
    sample: (network: Network, name: Sample): Promise<Certificate> => samples.get(network, name),

    /** Resolves `/sandbox/…` paths, as a page's origin would: `vi.stubGlobal('fetch', sandbox.fetch)`. */
    fetch: (url: string, options?: RequestInit): Promise<Response> => fetchFromNode(new URL(url, server.url), options),

    /** The fetch function for the SDK in Node: resolves `/sandbox/…` paths, as a page's origin would. */
    async httpFetch(url: string, { method, headers, data }: HttpRequest = {}): Promise<unknown> {
      const body = data === undefined ? undefined : JSON.stringify(data);
      const reply = await fetch(new URL(url, server.url), { method, headers, body });
      if (!reply.ok) throw new Error(`${url} answers with status ${reply.status}`);
      const text = await reply.text();
      try {
        return JSON.parse(text);
      } catch {
        return text;
      }
    },

    /**
     * Delays every reply of the services, and of the chains that are running, until `calm`: by milliseconds, or until the
     * promise resolves.
     */
    delayReplies(late: number | Promise<unknown>): void {
      for (const service of outside()) service.fail('*', { late });
    },

    /** The requests that the services and chains have received since `calm`. */
    asked: (): ServiceRequest[] => outside().flatMap((service) => service.asked()),

    /** Resets between tests: clears all faults and request logs. The chains keep their state. */
    async calm(): Promise<void> {
      for (const service of Object.values(services)) service.calm();
      await Promise.all(chains.running.map((chain) => chain.calm()));
      await transfers.release();
    },

    async stop(): Promise<void> {
      await Promise.all([server.stop(), chains.stop()]);
    },
  };
}

const fetchFromNode = fetch; // before a test replaces it

interface HttpRequest {
  method?: string;
  headers?: Record<string, string>;
  data?: unknown;
}

/** Caches the promise of `make` by its arguments. */
function memoize<Key extends unknown[], Result>(
  make: (...key: Key) => Promise<Result>,
): (...key: Key) => Promise<Result> {
  const cache = new Map<string, Promise<Result>>();
  return (...key) => {
    const name = key.join('/');
    const result = cache.get(name) ?? make(...key);
    cache.set(name, result);
    return result;
  };
}
