import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER, Subject, firstValueFrom, of, type Observable } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../../test/dialogs';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { AppModals, type AskingApp } from './app-modals.service';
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
  const guard = {
    isLocked: async () => true,
    pinPageClosed: vi.fn(async () => undefined),
    unlock: vi.fn<() => Promise<boolean | undefined>>(async () => true),
  };
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), dialogs.provider, { provide: IsAuthGuard, useValue: guard }],
  });
  const modals = TestBed.inject(AppModals);
  const appOf = (code: string) => ({ code, website: code, $ended: NEVER, disconnect: vi.fn(async () => undefined) });
  const ask = (app: AskingApp, answer?: Promise<unknown>) => {
    if (answer) dialogs.modal.mockReturnValueOnce(answer);
    return modals.ask(WalletSignMessageModalComponent, {}, app);
  };
  const askOwner = (app: AskingApp) => modals.askOwner(WalletSignMessageModalComponent, async () => ({}), app);
  return { dialogs, guard, appOf, ask, askOwner };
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
  let opened = 0;
  for (const each of [app, app, other]) {
    const end = new Subject<undefined>();
    void ask(each, new Promise((resolve) => end.subscribe(resolve)));
    opened++;
    await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledTimes(opened));
    const { closeOn } = dialogs.modal.mock.lastCall![1] as { closeOn: Subject<unknown> };
    closeOn.subscribe(() => closings.push(each.code));
  }
  for (let refusals = 1; refusals <= 4; refusals++) await ask(app, Promise.resolve(no));
  expect(closings).toEqual(['harbour', 'harbour']);

  dialogs.modal.mockClear();
  expect(await ask(app)).toBe(false);
  expect(dialogs.modal.mock.calls.filter(([shown]) => shown === WalletSignMessageModalComponent)).toEqual([]);
});

it.each([
  ['whose PIN pages the user closes', true, NEVER, 4, 1000],
  ['that ends its questions before the PIN is given, and asks again at once', true, of(undefined), 5, 5000],
  ['that ends its questions, and asks again later', false, of(undefined), 9, 2 * minute],
])('an app %s is disconnected: %s', async (_, isDisconnected, $ended, questions, pause) => {
  const { dialogs, guard, appOf, askOwner } = setUp();
  guard.unlock.mockResolvedValue(false);
  const app = { ...appOf('harbour'), $ended };
  for (let times = 1; times <= questions; times++) {
    expect(await askOwner(app)).toBe(false);
    vi.setSystemTime(Date.now() + pause);
  }
  expect(app.disconnect).toHaveBeenCalledTimes(isDisconnected ? 1 : 0);
  const notices = isDisconnected ? [[WalletErrorModalComponent, { inputs: { website: 'harbour' } }]] : [];
  await expect.poll(() => dialogs.modal.mock.calls).toMatchObject(notices);
});

it('requests that wait for the PIN count as open questions', async () => {
  const { guard, appOf, ask, askOwner } = setUp();
  guard.unlock.mockReturnValue(new Promise(() => undefined));
  for (let requests = 1; requests <= 10; requests++) void askOwner(appOf('harbour'));
  await expect(askOwner(appOf('harbour'))).rejects.toThrow('too many');
  await expect(ask(appOf('quay'))).rejects.toThrow('too many');
});

it('a question to connect waits until a PIN page has closed, and is over if its app leaves meanwhile', async () => {
  const { dialogs, guard, appOf, ask } = setUp();
  let closePinPage!: () => void;
  guard.pinPageClosed.mockReturnValue(new Promise((resolve) => (closePinPage = () => resolve(undefined))));
  const $ended = new Subject<void>();
  void ask({ ...appOf('harbour'), $ended });
  $ended.next();
  await new Promise((resolve) => setTimeout(resolve));
  expect(dialogs.modal).not.toHaveBeenCalled();

  closePinPage();
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledOnce());
  const { closeOn } = dialogs.modal.mock.lastCall![1] as { closeOn: Observable<unknown> };
  await firstValueFrom(closeOn);
});
