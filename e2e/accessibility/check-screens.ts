import type { Sandbox } from '@zerlin/sandbox';
import type { Device, NativePlugins, Phone } from '@zerlin/sandbox/phone';
import axe from 'axe-core';
import { expect } from 'vitest';
import { journey } from '../journey.ts';
import { keepToasts, see as seeOn, tap as tapOn } from '../wallet.ts';

export type Step = (phone: Phone, sandbox: Sandbox) => unknown;

/** How the wallet is opened. */
export interface Start {
  device?: Device;
  path?: string;
  /** Opens the web edition under this name. */
  host?: string;
  plugins?: NativePlugins;
}

export function tap(name: string): Step {
  return (phone) => tapOn(phone, name);
}

export function see(text: string): Step {
  return (phone) => seeOn(phone, text);
}

export const iphone: Start = { device: 'iphone' };

/** Waits until pages and dialogs are fully shown: axe skips what is still invisible, and measures half-faded colours. */
export async function settle({ page }: Phone): Promise<void> {
  await page.waitForFunction(() => {
    const roots: (Document | ShadowRoot)[] = [document];
    for (const root of roots) roots.push(...[...root.querySelectorAll('*')].flatMap((it) => it.shadowRoot ?? []));
    const isMoving = roots
      .flatMap((root) => root.getAnimations())
      .some(({ playState, effect }) => playState === 'running' && effect?.getTiming().iterations !== Infinity);
    // Ionic focuses a dialog as the last step of presenting it.
    const dialog = [...document.querySelectorAll(':is(ion-alert, ion-modal, ion-popover)')].at(-1);
    const isPresented = dialog
      ? dialog.contains(document.activeElement)
      : !document.querySelector('.ion-page-invisible');
    return isPresented && !isMoving && document.fonts.status === 'loaded';
  });
}

async function violationsOn(phone: Phone): Promise<string[]> {
  await settle(phone);
  const { violations } = await phone.page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run({
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
      rules: {
        'aria-dialog-name': { enabled: true }, // not among the WCAG tags
        'meta-viewport': { enabled: false }, // the zoom is fixed; the text follows the phone's text size
      },
      resultTypes: ['violations'],
    }),
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, failureSummary }) => `${id} at ${target.join(' ')}: ${failureSummary}`),
  );
}

/** Tests each page and dialog with axe. A row is its name, how the wallet is opened, and the steps until it shows. */
export function checkScreens(screens: [string, Start, ...Step[]][]): void {
  journey.for(screens)('axe finds nothing on: %s', async ([, start, ...steps], { openWallet, sandbox }) => {
    const phone = await openWallet(start.device ?? 'android', start);
    await keepToasts(phone);
    for (const step of steps) await step(phone, sandbox);
    await phone.page.evaluate(axe.source);

    expect(await violationsOn(phone)).toEqual([]);
  });
}
