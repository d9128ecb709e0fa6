import { CustomEventEmitter } from './custom-event-emitter.ts';

export class ZerlinEventEmitter {
  readonly EE = new CustomEventEmitter();
}
