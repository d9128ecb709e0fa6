import type { Phone } from '@zerlin/sandbox/phone';
import type { Frame, FrameLocator } from 'playwright-core';

/** Opens the exchange's tab, which only the flip `exchange` shows. */
export const openExchange = ({ page }: Phone): Promise<void> => page.getByRole('tab', { name: 'Exchange' }).click();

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
