import { UnreachableError } from '../unreachable-error.ts';

/** Rejects with `silence` unless the answer comes within `time` milliseconds. */
export function withTimeout<Value>(
  time: number,
  answer: Promise<Value>,
  silence = new UnreachableError(`There was no answer within ${time} ms`),
): Promise<Value> {
  let timer: ReturnType<typeof setTimeout>;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(silence), time);
  });
  return Promise.race([answer, timeout]).finally(() => clearTimeout(timer));
}
