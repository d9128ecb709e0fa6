import { TestBed } from '@angular/core/testing';
import { NEVER, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../../test/dialogs';
import { AppModals } from './app-modals.service';
import { WalletErrorModalComponent } from './wallet-error-modal.component';
import { WalletSignMessageModalComponent } from './wallet-sign-message-modal.component';

const minute = 60_000;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
});

function setUp() {
  const dialogs = new FakeDialogs();
  TestBed.configureTestingModule({ providers: [dialogs.provider] });
  const modals = TestBed.inject(AppModals);
  const appOf = (code: string) => ({ code, $ended: NEVER, disconnect: vi.fn(async () => undefined) });
  const ask = (app: ReturnType<typeof appOf>, answer?: Promise<unknown>) => {
    if (answer) dialogs.modal.mockReturnValueOnce(answer);
    return modals.ask(WalletSignMessageModalComponent, { website: app.code }, app);
  };
  return { dialogs, modals, appOf, ask };
}

const [no, yes, closed] = [false, true, undefined];

it.each([
  ['whose questions the user refuses again and again', true, [no, no, no, no], 1000],
  ['that asks again after a wrong tap', false, [no, no, no, yes, no, no, no], 1000],
  ['whose questions something else closes', false, [closed, closed, closed, closed, closed, closed], 1000],
  ['with different questions over a day', false, [no, no, no, no, no, no, no, no], 2 * minute],
])('an app %s is disconnected: %s', async (_, isDisconnected, answers, pause) => {
  const { dialogs, appOf, ask } = setUp();
  const app = appOf('harbour');
  for (const answer of answers) {
    expect(await ask(app, Promise.resolve(answer))).toBe(answer === yes);
    vi.setSystemTime(Date.now() + pause);
  }
  expect(app.disconnect).toHaveBeenCalledTimes(isDisconnected ? 1 : 0);
  const shown = expect.poll(() => dialogs.modal.mock.lastCall![0]);
  await shown.toBe(isDisconnected ? WalletErrorModalComponent : WalletSignMessageModalComponent);
});

it('the waiting questions of an app that is disconnected close, and no new ones open; others’ stay', async () => {
  const { dialogs, appOf, ask } = setUp();
  const [app, other] = [appOf('harbour'), appOf('quay')];
  const closings: string[] = [];
  for (const each of [app, app, other]) {
    const end = new Subject<undefined>();
    void ask(each, new Promise((resolve) => end.subscribe(resolve)));
    const { closeOn } = dialogs.modal.mock.lastCall![1] as { closeOn: Subject<unknown> };
    closeOn.subscribe(() => closings.push(each.code));
  }
  for (let refusals = 1; refusals <= 4; refusals++) await ask(app, Promise.resolve(no));
  expect(closings).toEqual(['harbour', 'harbour']);

  dialogs.modal.mockClear();
  expect(await ask(app)).toBe(false);
  expect(dialogs.modal.mock.calls.filter(([shown]) => shown === WalletSignMessageModalComponent)).toEqual([]);
});
