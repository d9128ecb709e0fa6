import { expect, it, vi } from 'vitest';
import { CustomEventEmitter } from './custom-event-emitter.ts';

it('"newListener" is emitted before a listener is added, except for one-time listeners', () => {
  const emitter = new CustomEventEmitter();
  const announced = vi.fn((name: unknown) => emitter.listenerCount(name as string));
  emitter.on('newListener', announced);

  emitter.addListener('StoreChange', vi.fn());
  emitter.once('Transfer', vi.fn());

  expect(announced.mock.calls).toEqual([['StoreChange']]);
  expect(announced).toHaveReturnedWith(0);
});
