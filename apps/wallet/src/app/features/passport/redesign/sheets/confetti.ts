import { wantsLessMotion } from '../../../../core/helpers/reduced-motion';

/** Plays the confetti in the element, once. Returns how to stop it. If the animation can't be loaded, none plays. */
export function playConfetti(container: HTMLElement): () => void {
  if (wantsLessMotion()) return () => undefined;

  const player = import('lottie-web/build/player/lottie_light').then(({ default: lottie }) =>
    lottie.loadAnimation({ container, path: 'assets/lotties/confetti.json', loop: false }),
  );
  player.catch((error: unknown) => console.warn('No confetti', error));
  return () => void player.then((animation) => animation.destroy()).catch(() => undefined);
}
