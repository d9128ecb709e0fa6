import type { Phone } from '@zerlin/sandbox/phone';
import type { Frame, FrameLocator } from 'playwright-core';
import { switchOn, walletOn } from './wallet.ts';

export const openExchange = ({ page }: Phone): Promise<void> => page.getByRole('tab', { name: 'Exchange' }).click();

/** Opens the exchange's tab. */
export async function visitExchange(phone: Phone): Promise<void> {
  await walletOn(phone);
  await switchOn(phone, 'exchange');
  await openExchange(phone);
}

export const webApp = ({ page }: Phone): FrameLocator => page.frameLocator('app-exchange iframe');

export const frameOf = ({ page }: Phone): Frame => page.frames()[1]!;

/** Submits a form of the web app, and waits for what it says then. */
export async function ask(phone: Phone, button: string, field?: string, text = ''): Promise<string> {
  const form = webApp(phone)
    .locator('form')
    .filter({ has: phone.page.getByRole('button', { name: button }) });
  if (field) await form.getByRole('textbox', { name: field }).fill(text);
  await form.getByRole('button').click();
  const outcome = form.getByRole('status').filter({ hasText: /^[^…]/ });
  return (await outcome.textContent())!;
}
