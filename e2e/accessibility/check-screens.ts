import type { Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import axe from 'axe-core';
import type { Address } from 'viem';
import { expect } from 'vitest';
import { newOwner, noBackup } from '../device-content.ts';
import { journey, type OpenWallet, type Start } from '../journey.ts';
import { keepToasts, see as seeOn, tap as tapOn, windTo } from '../wallet.ts';

export type Step = (phone: Phone, sandbox: Sandbox) => unknown;

export type DeviceStart = Start & { device?: Device };

/** How the wallet is opened: on an Android phone that has one, unless the start or the function says otherwise. */
type Opening = DeviceStart | OpeningFunction;
type OpeningFunction = (openWallet: OpenWallet, sandbox: Sandbox) => Promise<Phone>;

/** Opens the wallet of an owner, once the world is prepared for it. */
export function owning(
  prepare: (owner: Address, sandbox: Sandbox) => unknown,
  { device = 'android', ...start }: DeviceStart = {},
): OpeningFunction {
  return async (openWallet, sandbox) => {
    const owner = newOwner();
    await prepare(owner.address, sandbox);
    return openWallet(device, { owner, ...start });
  };
}

export function tap(name: string): Step {
  return (phone) => tapOn(phone, name);
}

export function see(text: string): Step {
  return (phone) => seeOn(phone, text);
}

/** Like `see`, for what the wallet says only after some more tries. The phone has a clock. */
export function seeInTheEnd(text: string): Step {
  return (phone) => windTo(phone, text, 500);
}

export const iphone: DeviceStart = { device: 'iphone' };

/** Nobody has used the wallet on this phone yet. */
export const newcomer: DeviceStart = { owner: undefined };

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
export function checkScreens(screens: [string, Opening, ...Step[]][]): void {
  journey.for(screens)('axe finds nothing on: %s', async ([, opening, ...steps], { openWallet, sandbox }) => {
    const phone = await (typeof opening === 'function'
      ? opening(openWallet, sandbox)
      : openWallet(opening.device ?? 'android', { owner: newOwner(), ...noBackup, ...opening }));
    await keepToasts(phone);
    for (const step of steps) await step(phone, sandbox);
    await phone.page.evaluate(axe.source);

    expect(await violationsOn(phone)).toEqual([]);
  });
}
