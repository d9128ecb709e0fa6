import type { Gesture, GestureController } from '@ionic/angular';

/** Thresholds, in pixels and in pixels per millisecond. */
const FAR = 150;
const FAST = 0.5;

/** Adds a swipe-down gesture to the page of a modal. `leave` is called when the swipe was far or fast enough. */
export function addPullDownGesture(gestures: GestureController, page: HTMLElement, leave: () => void): Gesture {
  const move = (distance: number, duration = 0): void =>
    void Object.assign(page.style, { transform: `translateY(${distance}px)`, transition: `transform ${duration}ms` });
  const gesture = gestures.create({
    el: page,
    gestureName: 'pull-down',
    direction: 'y',
    canStart: () => !isScrolled(page),
    onMove: ({ deltaY }) => move(Math.max(0, deltaY)),
    onEnd: ({ deltaY, velocityY }) => {
      if (deltaY > FAR || (deltaY > 0 && velocityY > FAST)) leave();
      else move(0, 200);
    },
  });
  gesture.enable();
  return gesture;
}

function isScrolled(page: HTMLElement): boolean {
  const content = page.querySelector('ion-content')!;
  return content.firstElementChild!.getBoundingClientRect().top < content.getBoundingClientRect().top;
}
