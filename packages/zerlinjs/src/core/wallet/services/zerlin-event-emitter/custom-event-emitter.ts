import { EventEmitter } from 'eventemitter3';

type Listener = (...values: unknown[]) => void;

/** Emits "newListener" with the event's name before a listener is added, except for `once` listeners. */
export class CustomEventEmitter extends EventEmitter<string> {
  override on(name: string, listener: Listener): this {
    if (name !== 'newListener') this.emit('newListener', name);
    return super.on(name, listener);
  }

  override addListener(name: string, listener: Listener): this {
    return this.on(name, listener);
  }
}
