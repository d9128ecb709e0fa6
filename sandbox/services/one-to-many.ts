import { deployment, type Network } from '@zerlin/deployment';
import type { Address } from 'viem';
import type { Brand, Certificate } from '../brand/brand.ts';
import type { NetworkChain } from '../chain/index.ts';
import { Service, type ServiceRequest } from '../server.ts';
import type { State } from '../state.ts';
import { claimsOf, signerOfToken } from './access-token.ts';
import type { BrandTransfers } from './brand-transfers.ts';
import type { IssuerServer } from './issuer.ts';

/** Its paths are fixed: the wallet knows only the origin of a shared link, and its label. */
export const oneToManyPath = '/certificate/one2Many/v2';

interface World {
  brand(network: Network): Promise<Brand>;
  chain(network: Network): Promise<NetworkChain>;
  issuer: IssuerServer;
  transfers: BrandTransfers;
  origin: string;
}

interface Given extends Certificate {
  /** The wallet has asked for the transfer. */
  claimed: boolean;
}

/** A shared link of the approved brand. Each wallet that opens it is given a certificate of its own. */
export class OneToManyService extends Service {
  readonly #given: Map<string, Given>;
  readonly #minting = new Map<string, Promise<void>>();
  readonly #world: World;

  constructor(state: State, world: World) {
    super();
    this.#given = state.map('one-to-many');
    this.#world = world;
    this.on('GET', '/read', (request) =>
      this.#answer(request, async (network, wallet) => {
        const { link } = await this.#certificateFor(network, wallet);
        return request.query.get('format') === 'link' ? new Response(link) : this.#record(network, wallet);
      }),
    );
    this.on('GET', '/transfer', (request) =>
      this.#answer(request, async (network, wallet) => {
        const certificate = await this.#certificateFor(network, wallet);
        if (!certificate.claimed) {
          await world.transfers.send(await world.chain(network), certificate.id, wallet);
          this.#given.set(keyOf(network, wallet), { ...certificate, claimed: true });
        }
        return this.#record(network, wallet);
      }),
    );
  }

  /** The endpoint that gives each wallet a certificate of this network. */
  endpoint(network: Network): string {
    return `${this.#world.origin}${oneToManyPath}/read?label=${encodeURIComponent(labelOf(network))}`;
  }

  /** The link that opens the endpoint in the wallet. */
  link(network: Network): string {
    const [host] = deployment.certificateLinkHosts[network];
    return `https://${host}/tab/pending/${encodeURIComponent(this.endpoint(network))}`;
  }

  async #answer(
    { query }: ServiceRequest,
    reply: (network: Network, wallet: Address) => Promise<unknown>,
  ): Promise<unknown> {
    const token = query.get('zerlinAccessToken') ?? '';
    const wallet = await signerOfToken(token).catch(() => undefined);
    // A token for one certificate could be used to pass for its owner, so no wallet should send it here.
    if (!wallet || claimsOf(token).subId) return Response.json({ code: 'unauthorized' }, { status: 401 });
    const network = networks.find((each) => labelOf(each) === query.get('label'));
    return network ? reply(network, wallet) : Response.json({ code: 'noCertificate' }, { status: 400 });
  }

  async #certificateFor(network: Network, wallet: Address): Promise<Given> {
    const key = keyOf(network, wallet);
    const mint = async (): Promise<void> => {
      if (this.#given.has(key)) return;
      const { mint, products } = await this.#world.brand(network);
      this.#given.set(key, { ...(await mint({ content: products.shoe })), claimed: false });
    };
    const minting = this.#minting.get(key) ?? mint().finally(() => this.#minting.delete(key));
    this.#minting.set(key, minting);
    await minting;
    return this.#given.get(key)!;
  }

  /** What a wallet would read from the chain, flags included, and how far the transfer is. */
  async #record(network: Network, wallet: Address) {
    const { id, claimed } = this.#given.get(keyOf(network, wallet))!;
    const { account, identity } = await this.#world.brand(network);
    const owner = await (await this.#world.chain(network)).read('smartAsset', 'ownerOf', [id]);
    const data = this.#world.issuer.kept(network, 'certificate', { certificateId: id });
    return {
      certificateId: id,
      network,
      content: { data, raw: data, isAuthentic: true, isRawAuthentic: true },
      issuer: {
        identity: { address: account.address, data: identity, isAuthentic: true, isApproved: true },
        isIdentityAuthentic: true,
        isIdentityVerified: true,
      },
      owner: { address: owner, isOwner: owner === wallet },
      inQueueForTransfer: claimed,
      isRequestable: !claimed || owner === wallet,
    };
  }
}

const networks = Object.keys(deployment.certificateLinkHosts) as Network[];
const labelOf = (network: Network): string => `Open day & friends, ${network}`;
const keyOf = (network: Network, wallet: Address): string => `${network}/${wallet}`;
