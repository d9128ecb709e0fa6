export { IframeConnectClient, type IframeConnectClientEvent, type IframeConnectClientOptions } from './client.ts';
export { IframeConnectHost, type IframeConnectHostOptions } from './host.ts';
export type { HandshakeReply, IframeConnectEvent, RpcCall, StoredValue, TransactionRecord } from './protocol.ts';
