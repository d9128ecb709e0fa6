import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { AlertController, ToastController, type ToastOptions } from '@ionic/angular';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Interruptions } from '../services/interruptions.service';
import { LoaderService } from '../services/loader.service';
import { ToasterService } from '../services/toaster.service';
import { LoaderComponent } from './loader.component';

/** Stands in for Ionic's controllers, which need a whole app. */
class Overlays {
  readonly presented: unknown[] = [];
  close!: () => void;
  private readonly closed = new Promise<void>((resolve) => (this.close = resolve));
  readonly create = async (options: object): Promise<object> => ({
    present: async () => this.presented.push(options),
    onDidDismiss: () => this.closed,
  });
}

describe('LoaderComponent', () => {
  const toasts = new Overlays();
  const alerts = new Overlays();
  let host: ComponentFixture<LoaderComponent>;

  beforeEach(() => {
    toasts.presented.length = alerts.presented.length = 0;
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en-US' }),
        { provide: ToastController, useValue: toasts },
        { provide: AlertController, useValue: alerts },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en-US', {
      Settings: { copied: 'Copied', title: 'Settings' },
      Loader: { loading: 'Loading', fromBlockchain: 'Validating blockchain transaction' },
    });
    host = TestBed.createComponent(LoaderComponent);
  });

  it('says what the loader waits for', async () => {
    const text = async () => {
      await host.whenStable();
      return (host.nativeElement as HTMLElement).textContent.trim();
    };
    const loader = TestBed.inject(LoaderService);
    loader.showLoader({ title: 'Settings.title' });
    expect(await text()).toBe('Settings');

    loader.showLoaderWithBlockchain();
    expect(await text()).toContain('Validating blockchain transaction');

    loader.dismiss();
    await vi.waitFor(async () => expect(await text()).toBe('')); // a loader that was seen fades
  });

  it.each<[string, ToastOptions & { message: string }, ToastOptions]>([
    ['for a second', { message: 'Settings.copied' }, { message: 'Copied', duration: 1000 }],
    ['until it is closed', { message: 'Settings.copied', duration: 0 }, { message: 'Copied', duration: 0 }],
    [
      'with its header, and a text that is no key as it is',
      { message: 'A. Brand', header: 'Settings.title' },
      { message: 'A. Brand', header: 'Settings', duration: 1000 },
    ],
  ])('shows a toast %s', async (_how, asked, shown) => {
    TestBed.inject(ToasterService).show(asked);
    await vi.waitFor(() => expect(toasts.presented).toEqual([shown]));
  });

  it('shows a repeated toast in place of the one before, and both in their time', async () => {
    const steps: string[] = [];
    const shown: HTMLIonToastElement[] = [];
    vi.spyOn(toasts, 'create').mockImplementation(async (options) => {
      const toast = Object.assign(document.createElement('ion-toast'), options, {
        present: async () => {
          const motion = toast.animated === false ? 'covers' : 'enters';
          steps.push(`${toast.message} ${motion}`);
          await Promise.resolve();
          steps.push('is there');
        },
        onDidDismiss: () => new Promise((close) => toast.addEventListener('close', close)),
      });
      document.body.append(toast);
      shown.push(toast);
      return toast;
    });
    const toaster = TestBed.inject(ToasterService);
    const show = async (...keys: string[]): Promise<void> => {
      const count = steps.length + 2 * keys.length;
      for (const key of keys) toaster.show({ message: `Settings.${key}` });
      await vi.waitFor(() => expect(steps).toHaveLength(count));
    };
    await show('copied', 'copied', 'title', 'copied');
    expect(shown.map(({ animated }) => animated !== false)).toEqual([false, true, true, true]); // how they leave
    const hidden = () => shown.map((toast) => toast.style.visibility === 'hidden');
    await vi.waitFor(() => expect(hidden()).toEqual([true, false, false, false])); // it does not look out from under it
    shown[1]!.dispatchEvent(new Event('close'));
    await vi.waitFor(() => expect(hidden()).not.toContain(true));
    shown.forEach((toast) => toast.remove());
    await show('copied');

    const entered = ['Copied enters', 'Copied covers', 'Settings enters', 'Copied enters', 'Copied enters'];
    expect(steps).toEqual(entered.flatMap((step) => [step, 'is there']));
  });

  it('shows every alert, with its own buttons as they are or an OK button', async () => {
    const buttons = [{ text: 'Settings.copied', role: 'cancel' }];
    const toaster = TestBed.inject(ToasterService);
    toaster.alert({ message: 'Settings.copied', header: 'Settings.title', buttons, backdropDismiss: false });
    toaster.alert({ message: 'Once more.<br/><b>Slowly</b>' });

    await vi.waitFor(() =>
      expect(alerts.presented).toEqual([
        { message: 'Copied', header: 'Settings', buttons, backdropDismiss: false },
        { message: 'Once more.\nSlowly', buttons: ['ZerlinAction.Ok'] },
      ]),
    );
    const interruptions = TestBed.inject(Interruptions);
    expect(interruptions.areHeld).toBe(true);
    alerts.close();
    await interruptions.allowed();
  });
});
