import type { ICore, ISignClient, RelayerTypes } from '@walletconnect/types';

/** How many messages and requests of each app are remembered. Older ones were answered long ago. */
const mostRecords = 500;

/**
 * The library keeps all that an app has ever sent, writes all of it again with each message, and reads it at each start:
 * an app could fill the phone. It only needs to know a message by its hash, and a request by its id and method.
 */
export function keepNoContents({ history, relayer: { messages } }: ICore): void {
  const { set: keepMessage } = messages;
  messages.set = async (topic, message, direction) => {
    const hash = await keepMessage(topic, message, direction);
    const hashes = Object.keys(messages.get(topic)).slice(-mostRecords);
    messages.messages.set(topic, Object.fromEntries(hashes.map((each) => [each, ''])));
    return hash;
  };

  const { set: keepRequest, resolve } = history;
  history.set = (topic, request, chainId) => {
    keepRequest(topic, { ...request, params: null }, chainId);
    const ids = history.values.filter((record) => record.topic === topic).map(({ id }) => id);
    if (ids.length > mostRecords) history.delete(topic, ids[0]);
  };
  history.resolve = ({ id }) => resolve({ id, jsonrpc: '2.0', result: null });
}

/** Marks each message as read. Otherwise the library would try those that it fails to read again at each start. */
export function readOnce({ core, engine }: ISignClient): void {
  const reader = engine as unknown as { onRelayMessage(event: RelayerTypes.MessageEvent): Promise<void> };
  const read = reader.onRelayMessage.bind(engine);
  reader.onRelayMessage = async (event) => {
    await read(event);
    await core.relayer.messages.ack(event.topic, event.message);
  };
}
