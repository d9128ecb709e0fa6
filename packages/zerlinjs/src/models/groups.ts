export { blockchainEventsName } from './chain-events.ts';
export { creditTypeEnum } from './credit.ts';
