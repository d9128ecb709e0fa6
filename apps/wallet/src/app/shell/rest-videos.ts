/** Milliseconds without a touch. */
const restAfter = 5 * 60_000;

/** A screen reader may send only the click. A video that begins by itself has its five minutes, too. */
const signsOfLife = ['pointerdown', 'click', 'keydown', 'play', 'visibilitychange'];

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
    for (const video of resting.splice(0)) void video.play().catch(() => undefined); // its page may be gone
  };
  for (const sign of signsOfLife) addEventListener(sign, wake, { capture: true, passive: true });
}
