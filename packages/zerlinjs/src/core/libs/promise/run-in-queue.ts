const lastTasks = new Map<string | object, Promise<unknown>>();

/**
 * Runs the tasks of one queue one after the other; a failed task does not block the next. A queue is identified by a
 * name, which holds for the whole process, or by an object such as the service that owns it.
 */
export async function runInQueue<Result>(queue: string | object, task: () => Promise<Result>): Promise<Result> {
  const result = (lastTasks.get(queue) ?? Promise.resolve()).then(task);
  const settled = result.catch(() => undefined);
  lastTasks.set(queue, settled);
  try {
    return await result;
  } finally {
    if (lastTasks.get(queue) === settled) lastTasks.delete(queue);
  }
}
