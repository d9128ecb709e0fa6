import { EventEmitter } from 'eventemitter3';

type Listener = (...values: unknown[]) => void;

/** Says "newListener" with the event's name before a listener joins; one-time listeners join in silence. */
export class CustomEventEmitter extends EventEmitter<string> {
  override on(name: string, listener: Listener): this {
    if (name !== 'newListener') this.emit('newListener', name);
    return super.on(name, listener);
  }

  override addListener(name: string, listener: Listener): this {
    return this.on(name, listener);
  }
}
