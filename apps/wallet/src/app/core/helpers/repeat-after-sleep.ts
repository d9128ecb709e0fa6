/** In ms. A page that is only busy can look like a shorter sleep. */
const shortestSleep = 10_000;

/**
 * Reads again if the phone slept meanwhile: a sleep cuts requests off and uses up their time limits, and what was read
 * before it may be out of date. Timers rest in a sleeping phone, but its clock goes on.
 */
export async function repeatAfterSleep<T>(read: () => Promise<T>): Promise<T> {
  for (;;) {
    let awakeAt = Date.now();
    let hasSlept = false;
    const checkClock = (): boolean => {
      const now = Date.now();
      hasSlept ||= now - awakeAt > shortestSleep;
      awakeAt = now;
      return hasSlept;
    };
    const ticks = setInterval(checkClock, 1000);
    try {
      const answer = await read();
      if (!checkClock()) return answer;
    } catch (error) {
      if (!checkClock()) throw error;
    } finally {
      clearInterval(ticks);
    }
  }
}
