import type { ICore } from '@walletconnect/types';

interface Receiver {
  onProviderPayload(payload: object): Promise<void>;
  acknowledgePayload(payload: object): Promise<void>;
}

interface Messages {
  messages: object;
  messagesWithoutClientAck: object;
  persist(): Promise<void>;
  setRelayerMessages(messages: object): Promise<void>;
  setRelayerMessagesWithoutClientAck(messages: object): Promise<void>;
}

/**
 * Acknowledges a message once it is stored. The library does so before: if the wallet was closed just then, the relay did
 * not send it again, so that a question was lost, and an app that had left stayed in the list.
 */
export function acknowledgeOnceStored({ relayer }: ICore): void {
  const receiver = relayer as unknown as Receiver;
  const receive = receiver.onProviderPayload.bind(relayer);
  const acknowledge = receiver.acknowledgePayload.bind(relayer);
  receiver.acknowledgePayload = async () => undefined;
  receiver.onProviderPayload = async (payload) => {
    await receive(payload);
    // Without a connection, the library would open one that hears no app.
    if ('method' in payload && relayer.connected) await acknowledge(payload);
  };

  // The library stores first that it knows a message, and then that it has yet to read it.
  const messages = relayer.messages as unknown as Messages;
  messages.persist = async () => {
    await Promise.all([
      messages.setRelayerMessages(messages.messages),
      messages.setRelayerMessagesWithoutClientAck(messages.messagesWithoutClientAck),
    ]);
  };
}
