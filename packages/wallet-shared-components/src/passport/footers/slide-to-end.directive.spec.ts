import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { LoaderService } from '../../services/loader.service';
import { SlideToEndDirective } from './slide-to-end.directive';

@Component({
  imports: [SlideToEndDirective],
  template: '<div><span libSlideToEnd (reachedEnd)="work()()"></span></div>',
})
class TrackComponent {
  readonly work = signal<() => unknown>(() => undefined);
}

afterEach(() => vi.useRealTimers());

it('the knob waits at the end for as long as the loader is shown', async () => {
  vi.useFakeTimers();
  const track = TestBed.createComponent(TrackComponent);
  const loader = TestBed.inject(LoaderService);
  track.detectChanges();
  const knob = (track.nativeElement as HTMLElement).querySelector('span')!;
  Object.assign(knob, { setPointerCapture: () => undefined });
  knob.parentElement!.getBoundingClientRect = () => ({ width: 200 }) as DOMRect;
  const touch = (type: string, clientX: number) =>
    knob.dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true, button: 0 }));
  const positionAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time);
    track.detectChanges();
    return knob.style.transform;
  };
  const slide = () => {
    touch('pointerdown', 0);
    touch('pointermove', 200);
    touch('pointerup', 200);
  };

  const claim = async () => {
    await loader.during(() => new Promise((resolve) => setTimeout(resolve, 20)));
    await loader.during(() => new Promise((resolve) => setTimeout(resolve, 2000)));
  };
  track.componentInstance.work.set(() => setTimeout(claim, 20));
  slide();
  expect(await positionAfter(1900)).toBe('translateX(200px)');
  expect(await positionAfter(300)).toBe('translateX(0px)');

  track.componentInstance.work.set(() => undefined);
  slide();
  expect(await positionAfter(200)).toBe('translateX(0px)');
});
