export { IframeConnectClient, IframeConnectClientEvent, type IframeConnectClientOptions } from './client.ts';
export { IframeConnectHost, type IframeConnectHostOptions } from './host.ts';
export { IframeConnectEvent } from './protocol.ts';
export type { HandshakeReply, RpcCall, StoredValue, TransactionRecord } from './protocol.ts';
