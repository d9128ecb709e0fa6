import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { DeclareLostComponent } from './declare-lost.component';

it.each([
  ['stays if the change succeeds', true, true],
  ['goes back if it fails', false, false],
])('the switch %s, and the modal answers with it', async (_what, hasSucceeded, answer) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const modal = TestBed.createComponent(DeclareLostComponent);
  const view = modal.nativeElement as HTMLElement;
  const overlay = document.createElement('ion-modal');
  overlay.append(view);
  const dismiss = vi.fn();
  overlay.dismiss = dismiss;
  await modal.whenStable();
  expect(view.querySelector('ion-toggle')).toBeNull(); // its state is not known

  const onToggleLost = vi.fn(async () => hasSucceeded);
  modal.componentRef.setInput('isLost', false);
  modal.componentRef.setInput('onToggleLost', onToggleLost);
  await modal.whenStable();
  const toggle = view.querySelector('ion-toggle')!;
  toggle.checked = true; // as a tap does
  toggle.dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
  await modal.whenStable();

  expect(onToggleLost).toHaveBeenCalledExactlyOnceWith(true);
  expect(toggle.checked).toBe(answer);
  view.querySelector('button')!.click();
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(answer, undefined);
});

it('the switch follows the chain, which may confirm a change late', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const modal = TestBed.createComponent(DeclareLostComponent);
  const isLost = signal<boolean | undefined>(false);
  modal.componentRef.setInput('isLost', isLost);
  modal.componentRef.setInput('onToggleLost', async () => false);
  await modal.whenStable();
  const toggle = (modal.nativeElement as HTMLElement).querySelector('ion-toggle')!;

  toggle.checked = true;
  toggle.dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
  await modal.whenStable();
  expect(toggle.checked).toBe(false);

  isLost.set(true);
  await modal.whenStable();
  expect(toggle.checked).toBe(true);
});
