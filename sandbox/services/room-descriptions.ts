import type { Address } from 'viem';
import { accountOf } from '../chain/accounts.ts';
import type { DeployedContract } from '../chain/deploy.ts';
import type { NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';
import type { State } from '../state.ts';

/** The networks with a room contract, which is deployed when the first room opens. */
export type RoomNetwork = 'polygon' | 'mumbai';

/** The token-gated rooms: each is an NFT whose URI leads to a JSON description, served here. */
export class RoomDescriptions extends Service {
  /** By network and room id. */
  readonly #descriptions: Map<string, unknown>;
  readonly #chain: (network: RoomNetwork) => Promise<NetworkChain>;
  readonly #url: string;

  constructor(state: State, chain: (network: RoomNetwork) => Promise<NetworkChain>, url: string) {
    super();
    this.#descriptions = state.map('room descriptions');
    this.#chain = chain;
    this.#url = url;
    this.on('GET', '/:network/:id', ({ params }) => {
      const { network, id } = params;
      const description = this.#descriptions.get(`${network}/${id}`);
      return description ?? Response.json({ error: 'There is no such room' }, { status: 404 });
    });
  }

  /** Mints a room, and returns its id. Its description may be anything: what a forger writes is served too. */
  async open(network: RoomNetwork, owner: Address, description: unknown): Promise<string> {
    const id = String(this.#descriptions.size + 1);
    this.#descriptions.set(`${network}/${id}`, description);
    const chain = await this.#chain(network);
    const uri = `${this.#url}/${network}/${id}`;
    await chain.send(accountOf('room maker').privateKey, await roomContract(chain), 'mint', [owner, id, uri]);
    return id;
  }

  async transfer(network: RoomNetwork, id: string, from: { address: Address; privateKey: `0x${string}` }, to: Address) {
    const chain = await this.#chain(network);
    await chain.send(from.privateKey, await roomContract(chain), 'transferFrom', [from.address, to, id]);
  }
}

/** Its address is the same on both networks: `rooms.contracts` of the sandbox's deployment. */
export const roomContract = (chain: NetworkChain): Promise<DeployedContract> =>
  chain.deployed('PlainErc721', 'Rooms', 'ROOM');
