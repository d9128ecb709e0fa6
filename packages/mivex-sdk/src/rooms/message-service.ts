type Listener = (message: unknown) => void;

/** Passes the messages of all sockets on to whoever listens. */
export class MessageService {
  readonly #listeners: Listener[] = [];

  messageEvent(callback: Listener): void {
    this.#listeners.push(callback);
  }

  emitMessage(message: unknown): void {
    for (const listener of this.#listeners) listener(message);
  }
}
