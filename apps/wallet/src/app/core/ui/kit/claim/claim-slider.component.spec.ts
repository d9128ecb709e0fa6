import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { ClaimSliderComponent } from './claim-slider.component';

it('claims by its hidden button, but not while it is loading', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const slider = TestBed.createComponent(ClaimSliderComponent);
  const page = slider.nativeElement as HTMLElement;
  const completed = vi.fn();
  slider.componentInstance.onSwipeComplete.subscribe(completed);
  const load = async (isLoading: boolean) => {
    slider.componentRef.setInput('loading', { isLoading, label: 'Validating' });
    await slider.whenStable();
    page.querySelector('button')!.click();
    return [!!page.querySelector('.knob'), page.querySelector('[role=status]')!.textContent];
  };

  expect(await load(true)).toEqual([false, 'Validating']);
  expect(completed).not.toHaveBeenCalled();

  expect(await load(false)).toEqual([true, '']);
  expect(completed.mock.calls).toEqual([[true]]);

  const touched = vi.fn();
  slider.componentInstance.touched.subscribe(touched);
  page.querySelector('.knob')!.dispatchEvent(new Event('pointerdown'));
  expect(touched).toHaveBeenCalledTimes(1);
  page.querySelector('button')!.focus();
  expect(touched).toHaveBeenCalledTimes(2);
});
