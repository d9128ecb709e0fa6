import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { ClaimSwiperComponent } from './claim-swiper.component';

it('completes at the end of the run, during the movement, once for each press', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const slider = TestBed.createComponent(ClaimSwiperComponent);
  const [touched, completed] = [vi.fn(), vi.fn()];
  slider.componentInstance.touched.subscribe(touched);
  slider.componentInstance.onSwipeComplete.subscribe(completed);
  await slider.whenStable();
  const knob = (slider.nativeElement as HTMLElement).querySelector<HTMLElement>('.knob')!;
  Object.assign(knob, { setPointerCapture: vi.fn(), getBoundingClientRect: () => ({ width: 95 }) });
  Object.assign(knob.parentElement!, { getBoundingClientRect: () => ({ width: 311 }) }).style.padding = '8px';
  const point = (type: string, clientX: number) =>
    knob.dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true }));

  point('pointerdown', 30);
  expect(touched).toHaveBeenCalledTimes(1);
  point('pointermove', 229);
  expect(completed).not.toHaveBeenCalled();
  point('pointermove', 230);
  point('pointermove', 300);
  expect(completed.mock.calls).toEqual([[true]]);

  point('pointerdown', 30);
  point('pointermove', 300);
  expect(completed).toHaveBeenCalledTimes(2);

  (slider.nativeElement as HTMLElement).querySelector('button')!.focus(); // by the keyboard
  expect(touched).toHaveBeenCalledTimes(3);
});
