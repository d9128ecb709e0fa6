import { blockchainEventsName, type PastEventParameters } from '../../../../models/chain-events.ts';
import type { Contract } from '../../../../models/contracts.ts';
import { WatchEventName } from '../../../../models/watch-event-name.ts';
import { pause } from '../../../libs/promise/pause.ts';
import { Service, type Services } from '../../service.ts';

/** The chain event that a watcher polls for, and the names under which it is emitted. */
export interface WatcherParameter {
  contract: Pick<Contract, 'options'>;
  filter: NonNullable<PastEventParameters['filter']>;
  blockchainEvent: string;
  eventNames: string[];
}

type Watching = 'contracts' | 'wallet' | 'cache' | 'eventEmitter' | 'chain' | 'pastEvents' | 'configuration';

/** Polls for new chain events that concern the wallet, as long as they have listeners. */
export class BlockchainEventWatcherService extends Service<Watching> {
  readonly timeout = 2_000;
  readonly onGoingWatchers = new Set<string>();
  readonly watcherParameters: WatcherParameter[];

  constructor(services: Services<Watching>) {
    super(services);
    this.watcherParameters = defaultParameters(services);
    services.eventEmitter.EE.on('newListener', (name) => this.start(name as string));
  }

  readonly addWatchParameter = (parameter: WatcherParameter): void => {
    this.watcherParameters.push(parameter);
  };

  /** The watcher's key in `onGoingWatchers`. Sorts `eventNames` in place, which also sets the emit order. */
  readonly createCompositeIdWatcher = (eventNames: string[]): string => eventNames.sort().join(',');

  /** Polls after `timeout`, and repeats as long as there are listeners. */
  readonly watch = (parameter: WatcherParameter): void => {
    void pause(this.timeout).then(() => this.poll(parameter));
  };

  private start(name: string): void {
    const idle = this.watcherParameters.filter(
      ({ eventNames }) =>
        eventNames.includes(name) && !this.onGoingWatchers.has(this.createCompositeIdWatcher(eventNames)),
    );
    for (const parameter of idle) {
      this.onGoingWatchers.add(this.createCompositeIdWatcher(parameter.eventNames));
      this.watch(parameter);
    }
  }

  private async poll(parameter: WatcherParameter): Promise<void> {
    try {
      await this.emitNewEvents(parameter);
      const { eventNames } = parameter;
      if (eventNames.some((name) => this.services.eventEmitter.EE.listenerCount(name) > 0)) this.watch(parameter);
      else this.onGoingWatchers.delete(this.createCompositeIdWatcher(eventNames));
    } catch (error) {
      // The watcher stays in `onGoingWatchers`, so it is not restarted after a failure.
      console.error(error);
    }
  }

  private async emitNewEvents({ contract, filter, blockchainEvent, eventNames }: WatcherParameter): Promise<void> {
    const { cache, chain, configuration, eventEmitter, pastEvents } = this.services;
    const { address } = contract.options;
    const cursorKey = `${blockchainEvent}${JSON.stringify(filter)}${address}`;
    const saveCursor = (block: number) => void cache.set(cursorNamespace, cursorKey, block).catch(console.error);

    const isProxyEnable = configuration.isProxyEnable();
    const latest = isProxyEnable ? 'latest' : await chain.web3.getBlockNumber();
    const firstBlock = async () => (latest === 'latest' ? 0 : latest - 1);
    const cursor = await cache.get(cursorNamespace, cursorKey, firstBlock, false, { isKept: Number.isInteger });
    if (latest !== 'latest' && latest <= cursor) return;

    const events = await pastEvents.getPastEvents(address, blockchainEvent, {
      fromBlock: cursor,
      toBlock: latest,
      filter,
    });
    if (latest !== 'latest') saveCursor(latest + 1);
    else if (events.length > 0) saveCursor(events.at(-1)!.blockNumber + 1);

    if (events.length > 0) for (const name of eventNames) eventEmitter.EE.emit(name, events);
  }
}

const cursorNamespace = 'blockchainEventCursor';

function defaultParameters({ contracts, wallet }: Services<Watching>): WatcherParameter[] {
  const { smartAssetContract, identityContract, messageContract } = contracts;
  const { smartAsset, identity, message } = blockchainEventsName;
  return [
    {
      contract: smartAssetContract,
      filter: { _from: wallet.address },
      blockchainEvent: smartAsset.transfer,
      eventNames: [WatchEventName.Transfer, WatchEventName.TransferFrom],
    },
    {
      contract: smartAssetContract,
      filter: { _to: wallet.address },
      blockchainEvent: smartAsset.transfer,
      eventNames: [WatchEventName.Transfer, WatchEventName.TransferTo],
    },
    {
      contract: identityContract,
      filter: {},
      blockchainEvent: identity.IdentityUpdate,
      eventNames: [WatchEventName.IdentityUpdate],
    },
    {
      contract: identityContract,
      filter: {},
      blockchainEvent: identity.IdentityValidate,
      eventNames: [WatchEventName.IdentityValidate],
    },
    {
      // Undefined on a network without messages: the first poll then fails and this watcher stops.
      contract: messageContract!,
      filter: { _receiver: wallet.address },
      blockchainEvent: message.MessageSent,
      eventNames: [WatchEventName.MessageReceive],
    },
  ];
}
