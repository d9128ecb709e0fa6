import { expect, it } from 'vitest';
import { flatPromise } from './helpers.ts';

it('A flat promise is resolved or rejected from outside', async () => {
  const kept = flatPromise<number>();
  const broken = flatPromise();

  kept.resolve(7);
  broken.reject(new Error('no'));

  await expect(broken.promise).rejects.toThrow('no');
  expect(await kept.promise).toBe(7);
});
