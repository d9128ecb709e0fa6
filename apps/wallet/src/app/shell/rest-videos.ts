/** Milliseconds without a touch. */
const restAfter = 5 * 60_000;

/** A screen reader may send only clicks, a mouse only moves. A video that begins by itself has five minutes, too. */
const signsOfLife = ['pointerdown', 'pointermove', 'click', 'keydown', 'play', 'visibilitychange'];

/**
 * Pauses all videos, the camera's picture among them, once nobody has touched the page for five minutes: an Android web
 * view keeps the screen on while one plays. They go on at the next touch, or when the user returns to the page.
 */
export function restUntouchedVideos(): void {
  let resting: HTMLVideoElement[] = [];
  const rest = (): void => {
    resting = [...document.querySelectorAll('video')].filter((video) => !video.paused);
    for (const video of resting) video.pause();
  };
  let timer = setTimeout(rest, restAfter);
  const wake = (): void => {
    if (document.hidden) return;
    clearTimeout(timer);
    timer = setTimeout(rest, restAfter);
    // Android's back key sends no sign of life: the page may be gone, and its video would play on unseen.
    const shown = resting.splice(0).filter((video) => video.offsetWidth);
    for (const video of shown) void video.play().catch(() => undefined);
  };
  for (const sign of signsOfLife) addEventListener(sign, wake, { capture: true, passive: true });
}
