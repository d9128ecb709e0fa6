import { isAddress } from 'viem';
import type { ChainEvent, PastEventParameters } from '../../../../models/chain-events.ts';
import { checkReply, replies } from '../../../libs/indexing-replies.ts';
import { Service } from '../../service.ts';

/** Reads contract event logs from the indexing service, or from the node when that service is disabled. */
export class GetPastEventService extends Service<'contracts' | 'http' | 'configuration' | 'chain'> {
  /** Oldest first. `contract` is a `ContractName`, or the address as configured. */
  readonly getPastEvents = async (
    contract: string,
    eventName: string,
    parameters: PastEventParameters = {},
  ): Promise<ChainEvent[]> => {
    const { contracts, configuration, http } = this.services;
    const handle = contracts.getInstanceFromAddressOrName(contract);
    if (!handle) throw new Error(`this contract does not exist ${contract}`);

    if (configuration.isProxyEnable()) {
      const reply = await http.fetch(this.urlFactory(handle.options.address, eventName, parameters));
      return checkReply(replies.events(Object.keys(parameters.filter ?? {})), reply) as ChainEvent[];
    }
    return this.withTimestamps(await handle.getPastEvents(eventName, parameters));
  };

  readonly urlFactory = (contractAddress: string, eventName: string, parameters: PastEventParameters = {}): string => {
    if (!isAddress(contractAddress, { strict: false })) throw new Error('contractAddress must be a valid address');
    const { filter = {}, toBlock, fromBlock } = parameters;
    const query = new URLSearchParams();
    for (const [argument, value] of Object.entries(filter)) query.append(`returnValues.${argument}`, String(value));
    if (toBlock !== undefined) query.append('toBlock', String(toBlock));
    if (fromBlock !== undefined) query.append('fromBlock', String(fromBlock));

    const { configuration } = this.services;
    const { chainId } = configuration.zerlinConfiguration;
    return `${configuration.getBlockChainProxyEndpoint()}/${chainId}/contract/${contractAddress}/${eventName}?${query}`;
  };

  private async withTimestamps(events: ChainEvent[]): Promise<ChainEvent[]> {
    const blocks = [...new Set(events.map(({ blockNumber }) => blockNumber))];
    const times = await Promise.all(blocks.map((block) => this.services.chain.web3.getBlock(block)));
    const timeOf = new Map(times.map(({ number, timestamp }) => [number, timestamp]));
    return events.map((event) => ({ ...event, timestamp: timeOf.get(event.blockNumber) }));
  }
}
