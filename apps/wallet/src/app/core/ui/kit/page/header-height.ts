import { DestroyRef, ElementRef, afterNextRender, inject } from '@angular/core';

/**
 * For a component whose bar, its first element, is fixed over the page. Keeps the bar's height in the custom property
 * `--header-height` of the parent element, for the content beside the component.
 */
export function publishHeaderHeight(): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const destroyRef = inject(DestroyRef);
  afterNextRender(() => {
    const bar = host.firstElementChild as HTMLElement;
    const page = host.parentElement;
    const observer = new ResizeObserver(() => page?.style.setProperty('--header-height', `${bar.offsetHeight}px`));
    observer.observe(bar);
    destroyRef.onDestroy(() => observer.disconnect());
  });
}
