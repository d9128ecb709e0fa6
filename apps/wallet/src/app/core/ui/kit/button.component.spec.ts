import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ButtonComponent, type ButtonConfig } from './button.component';

async function render(button: Partial<ButtonConfig>, inputs: { enableLoading?: boolean } = {}) {
  const fixture = TestBed.createComponent(ButtonComponent);
  fixture.componentRef.setInput('button', { title: { text: 'Accept', color: 'white' }, ...button });
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  let taps = 0;
  fixture.componentInstance.clickEvent.subscribe(() => taps++);
  const element = (fixture.nativeElement as HTMLElement).querySelector('button')!;
  element.click();
  return { taps, element, label: element.querySelector('span'), spinner: element.querySelector('ion-spinner') };
}

const black = { 'background-color': 'black' };

it.each<[string, Partial<ButtonConfig>, { taps: number; color: string; grey: boolean }]>([
  ['a tap', {}, { taps: 1, color: 'white', grey: false }],
  ['no tap while disabled', { disabled: true }, { taps: 0, color: 'var(--color-new-faint)', grey: true }],
  [
    'no tap while disabled, in its own style',
    { disabled: true, customStyle: black },
    { taps: 0, color: 'var(--color-new-faint)', grey: false },
  ],
  ['no tap once finished', { actionFinished: true }, { taps: 0, color: 'white', grey: false }],
])('takes %s', async (_, config, { taps, color, grey }) => {
  const button = await render(config);

  expect(button.taps).toBe(taps);
  expect(button.label!.style.color).toBe(color);
  expect(button.element.classList.contains('grey')).toBe(grey);
  expect(button.element.style.backgroundColor).toBe(config.customStyle ? 'black' : '');
});

it('while loading shows a spinner with its text, or nothing, and keeps its name', async () => {
  const withText = await render({ loading: true, loadingText: 'Validating' });
  expect([withText.element.textContent.trim(), withText.element.ariaLabel]).toEqual(['Validating', 'Validating']);
  expect(withText.spinner).not.toBeNull();

  const empty = await render({ loading: true }, { enableLoading: false });
  expect([empty.element.textContent.trim(), empty.element.ariaLabel]).toEqual(['', 'Accept']);
  expect(empty.spinner).toBeNull();
  expect(empty.taps).toBe(1);
});
