import type { Gesture, GestureController } from '@ionic/angular';

/** Thresholds, in pixels and in pixels per millisecond. */
const FAR = 150;
const FAST = 0.5;

/** The touch that may become a swipe. */
type Touch = Parameters<NonNullable<Parameters<GestureController['create']>[0]['canStart']>>[0];

/**
 * Adds a swipe-down gesture to the page of a modal. `leave` is called when the swipe was far or fast enough. `canStart`
 * must be false where a finger scrolls.
 */
export function addPullDownGesture(
  gestures: GestureController,
  page: HTMLElement,
  { leave, canStart }: { leave: () => void; canStart: (touch: Touch) => boolean },
): Gesture {
  const move = (distance: number, duration = 0): void =>
    void Object.assign(page.style, { transform: `translateY(${distance}px)`, transition: `transform ${duration}ms` });
  const gesture = gestures.create({
    el: page,
    gestureName: 'pull-down',
    direction: 'y',
    canStart,
    onMove: ({ deltaY }) => move(Math.max(0, deltaY)),
    onEnd: ({ deltaY, velocityY }) => {
      if (deltaY > FAR || (deltaY > 0 && velocityY > FAST)) leave();
      else move(0, 200);
    },
  });
  gesture.enable();
  return gesture;
}
