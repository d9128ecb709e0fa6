import { ChangeDetectorRef, DestroyRef, ElementRef, inject, signal, type Signal } from '@angular/core';

/**
 * Whether the component is displayed. Ionic only hides a page that is left, and a player in it would play on: take the
 * player out of the template while this is false.
 */
export function injectIsDisplayed(): Signal<boolean> {
  const isDisplayed = signal(true);
  if (!('ResizeObserver' in globalThis)) return isDisplayed;
  const view = inject(ChangeDetectorRef);
  const observer = new ResizeObserver(([box]) => {
    isDisplayed.set(!!box?.contentRect.width);
    if (!isDisplayed()) view.detectChanges(); // Ionic detaches a hidden page from change detection
  });
  observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
  inject(DestroyRef).onDestroy(() => observer.disconnect());
  return isDisplayed;
}
