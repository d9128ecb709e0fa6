import { TestBed } from '@angular/core/testing';
import { ResolveEnd, Router, type RouterStateSnapshot } from '@angular/router';
import { Platform } from '@ionic/angular';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { NativeStatusBar } from '../native/status-bar';
import { StatusBarService } from './status-bar.service';

const black = { text: 'light', background: '#000000' };
const white = { text: 'dark', background: '#ffffff' };

function startOn(device: 'ios' | 'android') {
  const events = new Subject();
  const show = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: Router, useValue: { events } },
      { provide: Platform, useValue: { is: (name: string) => name === device } },
      { provide: NativeStatusBar, useValue: { show } },
    ],
  });
  const service = TestBed.inject(StatusBarService);
  service.init();
  const open = (url: string): void => events.next(new ResolveEnd(1, url, url, {} as RouterStateSnapshot));
  return { service, show, open };
}

it.each([
  ['/tab/brand-list', white],
  ['/tab/noti', white],
  ['/tab/scan-full-page', black],
  ['/tab/brand-list/brand-page/1', black],
  ['/tab/brand-list/product-detail/notification/mainnet/1', white],
  ['/tab/brand-list/product-detail/mainnet/1/myCertificate', black],
])('the status bar of an iPhone fits %s', (url, look) => {
  const { show, open } = startOn('ios');

  open(url);

  expect(show).toHaveBeenLastCalledWith(look);
});

it('fits the newest dialog while that is open', () => {
  const { show, open } = startOn('ios');
  open('/tab/noti');
  const present = (className: string, showBackdrop = true): HTMLElement => {
    const modal = Object.assign(document.createElement('ion-modal'), { className, showBackdrop });
    document.body.append(modal);
    modal.dispatchEvent(new Event('ionModalWillPresent', { bubbles: true }));
    return modal;
  };

  const card = present('auto-height middle');
  expect(show).toHaveBeenLastCalledWith({ text: 'light' });
  const page = present('modal--full_screen');
  expect(show).toHaveBeenLastCalledWith(white);
  const intro = present('modal--full_screen modal--dark');
  expect(show).toHaveBeenLastCalledWith({ text: 'light' });
  intro.dispatchEvent(new Event('ionModalWillDismiss', { bubbles: true }));
  expect(show).toHaveBeenLastCalledWith(white);

  [card, page, intro].forEach((modal) => modal.remove()); // with their page, without being closed
  open('/tab/noti');
  expect(show).toHaveBeenLastCalledWith(white);
  open('/tab/scan');
  expect(show).toHaveBeenLastCalledWith(black);
});

it('is black on Android, whatever a page asks for, and only the keys go by the page', () => {
  const { service, show, open } = startOn('android');
  expect(show, 'a dialog can come before the first page').toHaveBeenLastCalledWith({ ...black, keys: 'dark' });

  open('/tab/brand-list/product-detail/1');
  service.changeStatusBar('blackText', true);
  expect(show).toHaveBeenLastCalledWith({ ...black, keys: 'light' });
  open('/tab/brand-list');
  expect(show).toHaveBeenLastCalledWith({ ...black, keys: 'dark' });
});

it.each([
  ['auto-height middle', 'light'],
  ['auto-height bottom half-round', 'dark'],
  ['modal--bottom', 'dark'],
  ['modal--full_screen modal--dark', 'dark'],
])('the keys of Android can be read below the dialog "%s"', (className, keys) => {
  const { show } = startOn('android');
  const modal = Object.assign(document.createElement('ion-modal'), { className, showBackdrop: true });
  document.body.append(modal);

  modal.dispatchEvent(new Event('ionModalWillPresent', { bubbles: true }));
  expect(show).toHaveBeenLastCalledWith({ ...black, keys });
  modal.dispatchEvent(new Event('ionModalWillDismiss', { bubbles: true }));
  expect(show).toHaveBeenLastCalledWith({ ...black, keys: 'dark' });
  modal.remove();
});
