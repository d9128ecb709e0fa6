const firstPause = 500;

/** Runs `func` and retries it up to `retries` times, with exponential backoff. */
export async function retryExecFactory<T>(func: () => Promise<T>, retries = 3): Promise<T> {
  for (let run = 0; ; run++) {
    try {
      return await func();
    } catch (error) {
      if (run >= retries) throw error;
      await new Promise((resume) => setTimeout(resume, firstPause * 2 ** run));
    }
  }
}
