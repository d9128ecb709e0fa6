import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { ActionButtonComponent } from './action-button.component';

it('runs its action and has its caption as name; while disabled it is grey and does nothing', async () => {
  const action = vi.fn();
  const fixture = TestBed.createComponent(ActionButtonComponent);
  const set = (inputs: object) => {
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    return fixture.whenStable();
  };
  const view = fixture.nativeElement as HTMLElement;
  const color = () => view.querySelector<HTMLElement>('.icon-transfer')!.style.color;

  await set({ icon: { name: 'icon-transfer', color: 'red' }, title: 'Transfer', action, disabled: true });
  const button = view.querySelector('button')!;
  button.click();
  expect(action).not.toHaveBeenCalled();
  expect(color()).toBe('var(--color-new-faint)');

  await set({ disabled: false });
  button.click();
  expect(action).toHaveBeenCalledOnce();
  expect(color()).toBe('red');
  expect(button.textContent.trim()).toBe('Transfer');
});
