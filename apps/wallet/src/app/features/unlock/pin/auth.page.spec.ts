import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, NEVER, Subject, defer, of, throwError, type Observable } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { RefusedWriteError, UnreadableStoreError } from '../../../core/account/store-errors';
import { UserService, type BackupStatusRecord } from '../../../core/account/user.service';
import { AppResume } from '../../../core/native/app-resume';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BiometricService } from '../biometric.service';
import { EnterWordsComponent } from '../enter-words/enter-words.component';
import { SessionService } from '../session.service';
import { AuthPage } from './auth.page';

describe('AuthPage', () => {
  let stored: string | undefined;
  let finger: Observable<boolean>;
  let backups: BackupStatusRecord[];
  const isMnemonicStored = vi.fn<(words: string) => Observable<boolean>>();
  const $resume = new Subject<void>();
  const setPinCode = vi.fn();
  const toast = vi.fn();
  let page: ComponentFixture<AuthPage>;

  beforeEach(() => {
    vi.useFakeTimers();
    stored = undefined;
    finger = of(false);
    backups = [];
    isMnemonicStored.mockReset().mockImplementation((words) => of(words === 'my words'));
    toast.mockReset();
    setPinCode.mockReset().mockImplementation((pin: string) => defer(() => of((stored = pin))));
    return () => vi.useRealTimers();
  });

  async function open(changePinCode = false): Promise<void> {
    const user = {
      $secureStorage: NEVER,
      hasPinCode: defer(() => of(!!stored)),
      isPinCodeValid: (pin: string) => of(pin === stored),
      setPinCode,
      isMnemonicStored,
      getBackups: () => of(backups),
      rememberedWallet: async () => '0xa',
    };
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en-US' }),
        { provide: AppResume, useValue: { $resume, $pause: NEVER } },
        { provide: UserService, useValue: user },
        { provide: BiometricService, useValue: { showAuth: () => finger } },
        { provide: ToasterService, useValue: { show: toast } },
        { provide: EventLoggerService, useValue: { logScreen: vi.fn() } },
      ],
    });
    page = TestBed.createComponent(AuthPage);
    page.componentRef.setInput('changePinCode', changePinCode);
    page.componentInstance.ionViewWillEnter();
    await show();
  }

  async function show(time = 0): Promise<void> {
    await vi.advanceTimersByTimeAsync(time);
    page.detectChanges();
  }

  /** Presses the keys one after the other, faster than any pause. */
  async function press(digits: string): Promise<void> {
    for (const digit of digits) {
      [...element().querySelectorAll('button')].find((key) => key.textContent.trim() === digit)!.click();
      await show();
    }
  }

  async function tap(name: string): Promise<void> {
    [...element().querySelectorAll('ion-button')].find((button) => button.textContent.trim() === name)!.click();
    await show();
  }

  async function enterWords(words: string | undefined): Promise<void> {
    page.debugElement.query(By.directive(EnterWordsComponent)).triggerEventHandler('phraseChange', words);
    await show();
  }

  const element = (): HTMLElement => page.nativeElement as HTMLElement;
  const text = (): string => element().querySelector('.text')!.textContent;
  const slots = (): string => [...element().querySelectorAll('.slot')].map((slot) => slot.textContent || '_').join('');
  const unlocked = (): boolean => TestBed.inject(SessionService).isAuth;
  const message = (): string | undefined => toast.mock.lastCall?.[0].message;

  it('has the user choose a PIN and type it twice', async () => {
    await open();
    expect(text()).toBe('Pin.createPinCode');
    await press('0123');
    expect([text(), slots()]).toEqual(['Pin.confirm_pin', '●●●3']);

    await show(350);
    expect(slots()).toBe('____');
    await press('0123');

    expect([stored, unlocked()]).toEqual(['0123', true]);
  });

  it('starts over when the second entry differs, and says so until the next key', async () => {
    await open();
    await press('0123');
    await show(350);
    await press('0124');
    expect(element().textContent).toContain('Pin.errorMsg');

    await show(350);
    expect([text(), slots(), message()]).toEqual(['Pin.createPinCode', '____', 'Pin.wrong_pin']);
    expect(element().textContent).toContain('Pin.errorMsg');

    await press('5');
    expect(element().textContent).not.toContain('Pin.errorMsg');
    expect([stored, unlocked()]).toEqual([undefined, false]);
  });

  it('counts what is typed before the slots are emptied to the second entry', async () => {
    await open();
    await press('012301');
    await show(350);
    await press('23');

    expect(stored).toBe('0123');
  });

  it('says when the PIN can’t be stored, stays locked and starts over', async () => {
    setPinCode.mockReturnValueOnce(throwError(() => new Error('refused')));
    await open();
    await press('0123');
    await press('0123');
    expect([text(), slots(), message(), unlocked()]).toEqual(['Pin.createPinCode', '____', 'Pin.notSaved', false]);

    await press('4567');
    await press('4567');
    expect([stored, unlocked()]).toEqual(['4567', true]);
  });

  it('unlocks with the PIN, after however many wrong ones', async () => {
    stored = '0123';
    await open();
    for (const wrong of ['0000', '1234', '3210']) {
      await press(wrong);
      await show(350);
    }
    expect([toast.mock.calls.length, slots(), unlocked()]).toEqual([3, '____', false]);

    await press('0123');
    expect(unlocked()).toBe(true);
  });

  it('unlocks with a finger, and with the PIN while the prompt does not answer', async () => {
    stored = '0123';
    finger = of(true);
    await open();
    expect(unlocked()).toBe(true);

    TestBed.resetTestingModule();
    finger = NEVER;
    await open();
    await press('0123');
    expect(unlocked()).toBe(true);
  });

  it('ignores a finger that comes after the page was left', async () => {
    stored = '0123';
    const late = new Subject<boolean>();
    finger = late;
    await open();

    page.componentInstance.ionViewWillLeave();
    late.next(true);

    expect(unlocked()).toBe(false);
    expect(document.body.className).toBe('');
  });

  it('has a new PIN chosen without asking for the old one or a finger', async () => {
    stored = '0123';
    finger = of(true);
    await open(true);
    expect([text(), unlocked()]).toEqual(['Pin.changePinCode', false]);

    await press('4567');
    await press('4567');
    expect(stored).toBe('4567');
  });

  it('offers to try again, and no new PIN, while the phone does not tell whether there is one', async () => {
    const isReadable = new BehaviorSubject(false);
    await open();
    const user = TestBed.inject(UserService);
    Object.assign(user, {
      hasPinCode: defer(() => (isReadable.value ? of(true) : throwError(() => new Error('unreadable')))),
    });
    page.componentInstance.ionViewWillEnter();
    await show();
    expect(text()).toBe('Pin.notReadable');
    expect(element().querySelector('.key')).toBeNull();

    isReadable.next(true);
    element().querySelector<HTMLElement>('.page ion-button')!.click();
    await show();
    expect(text()).toBe('Pin.pinCode');
  });

  describe('lets an owner who has forgotten the PIN', () => {
    const enterWrongPins = async (count: number): Promise<void> => {
      for (let entry = 0; entry < count; entry++) {
        await press('0000');
        await show(350);
      }
    };
    const offers = (): boolean => !!element().querySelector('.page ion-button:not(.placeholder)');

    beforeEach(async () => {
      stored = '0123';
      await open();
    });

    it('choose a new one after five wrong entries, by the words of the wallet alone', async () => {
      await enterWrongPins(3);
      page.componentInstance.ionViewWillEnter(); // the page was closed and opened again
      await show();
      await enterWrongPins(1);
      expect(offers()).toBe(false);
      await enterWrongPins(1);
      await tap('Pin.newPinCode');
      expect(text()).toBe('Pin.enterWords');

      await enterWords('other words');
      expect(element().textContent).toContain('Pin.otherWords');
      await enterWords(undefined);
      expect(element().textContent).not.toContain('Pin.otherWords');
      expect(element().querySelector('.key')).toBeNull();

      await enterWords('my words');
      expect(text()).toBe('Pin.changePinCode');
      await press('45674567');
      expect(setPinCode).toHaveBeenCalledExactlyOnceWith('4567', true);
      expect(unlocked()).toBe(true);
    });

    it.each<[string, Partial<BackupStatusRecord>, string | undefined]>([
      ['iCloud', { type: 'icloud' }, 'icloud'],
      ['the drive', { type: 'google' }, 'google'],
      ['nothing, if the last check found no backup', { type: 'icloud', isBackedUp: false }, undefined],
      ['nothing, if the backup is another wallet’s', { type: 'icloud', address: '0xb' }, undefined],
      ['nothing, if the words were written down', { type: 'manual' }, undefined],
    ])('know where else the wallet can be restored from: %s', async (_, record, cloud) => {
      backups = [{ type: 'manual', address: '0xa', date: 1, isBackedUp: true, ...record }];
      await enterWrongPins(5);
      await tap('Pin.newPinCode');
      await show();
      expect(/Pin\.restoreFrom\.(\w+)/.exec(element().textContent)?.[1]).toBe(cloud);
    });

    it('go back to the keypad, and counts again after a right PIN', async () => {
      await enterWrongPins(5);
      await tap('Pin.newPinCode');
      element().querySelector<HTMLElement>('ion-buttons ion-button')!.click();
      await show();
      await press('0123');
      expect(unlocked()).toBe(true);

      page.componentInstance.ionViewWillEnter();
      await show();
      expect(offers()).toBe(false);
    });

    it('try again when the phrase can’t be read', async () => {
      await enterWrongPins(5);
      await tap('Pin.newPinCode');
      isMnemonicStored.mockReturnValueOnce(throwError(() => new UnreadableStoreError('mnemonic')));
      await enterWords('my words');
      expect(element().textContent).toContain('Pin.notReadable');

      await tap('Generic.tryAgain');
      expect(text()).toBe('Pin.changePinCode');
    });

    it.each([
      ['the PIN', undefined],
      ['the words', 'other words'],
      ['the new PIN', 'my words'],
    ])('enter %s only while the phone is in the same hands', async (_, words) => {
      await enterWrongPins(5);
      if (words) {
        await tap('Pin.newPinCode');
        await enterWords(words);
      }
      const close = vi.spyOn(page.componentInstance.dialog, 'close');
      $resume.next();
      expect(close).not.toHaveBeenCalled();

      vi.setSystemTime(Date.now() + 300_000);
      $resume.next();
      expect(close).toHaveBeenCalledExactlyOnceWith('abandoned');
    });
  });

  it('asks for the PIN once the phone gives it out again', async () => {
    stored = '0123';
    await open();
    const hidden = throwError(() => new UnreadableStoreError('pinCode'));
    const user: { hasPinCode: Observable<boolean> } = Object.assign(TestBed.inject(UserService), {
      hasPinCode: hidden,
    });
    page.componentInstance.ionViewWillEnter();
    await show();
    expect(text()).toBe('Pin.pinNotReadable');

    user.hasPinCode = of(true);
    await show(5000);
    expect(text()).toBe('Pin.pinCode');
  });

  it('says so while a slow phone looks for the PIN or compares it', async () => {
    stored = '0123';
    await open();
    Object.assign(TestBed.inject(UserService), { hasPinCode: NEVER, isPinCodeValid: () => NEVER });
    await press('0123');
    expect(element().textContent).toContain('Loader.loading');

    page.componentInstance.ionViewWillEnter();
    await show();
    expect([slots(), element().textContent]).toEqual(['____', expect.stringContaining('Loader.loading')]);
  });

  it('waits for as long as the store needs to find out what came of a write, also if the user goes back', async () => {
    const answer = new Subject<string>();
    setPinCode.mockReturnValue(answer);
    await open();
    await press('01230123');
    await show(40_000);
    expect(element().textContent).toContain('Loader.loading');
    expect(toast).not.toHaveBeenCalled();
    window.dispatchEvent(new PopStateEvent('popstate'));

    answer.error(new RefusedWriteError('pinCode', undefined));
    await show();
    expect([text(), message()]).toEqual(['Pin.createPinCode', 'Pin.notSaved']);
  });
});
