const lastOf = new Map<string, Promise<void>>();

/** Runs the tasks of one queue one after the other, in the whole process. A failed one doesn't hold up the next. */
export async function runInQueue<Result>(queue: string, task: () => Promise<Result>): Promise<Result> {
  const result = (lastOf.get(queue) ?? Promise.resolve()).then(task);
  const done = result.then(
    () => undefined,
    () => undefined,
  );
  lastOf.set(queue, done);
  try {
    return await result;
  } finally {
    if (lastOf.get(queue) === done) lastOf.delete(queue);
  }
}
