import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { CertificateLink } from '@zerlin/zerlinjs';
import { afterEach, expect, it, vi } from 'vitest';
import { mockFactoryV2 } from '../../display/samples';
import { Events } from '../../services/events.service';
import { ProductInfoCertComponent } from './product-info-cert.component';
import { TransferCertComponent } from './transfer-cert.component';

const link = 'https://links.example/2,sesame';
const created: CertificateLink = { certificateId: 2, passphrase: 'sesame', link };

afterEach(() => vi.useRealTimers());

async function open(component: Type<unknown>, create: () => Promise<CertificateLink>) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  vi.spyOn(console, 'warn').mockReturnValue();
  const overlay = document.createElement('ion-modal');
  const [dismiss, logScreen, shareLink] = [vi.fn(), vi.fn(), vi.fn()];
  Object.assign(overlay, { dismiss });
  const modal = TestBed.createComponent(component);
  overlay.append(modal.nativeElement as HTMLElement);
  const creator =
    component === TransferCertComponent ? 'createCertificateRequestOwnershipLink' : 'createCertificateProofLink';
  const inputs = { certificateId: 2, certificate: mockFactoryV2, logScreen, shareLink, [creator]: create };
  for (const [name, value] of Object.entries(inputs)) modal.componentRef.setInput(name, value);
  modal.detectChanges();
  const buttons = () => [...overlay.querySelectorAll<HTMLElement>('ion-button')];
  return { modal, overlay, dismiss, logScreen, shareLink, buttons };
}

it.each([
  ['product-info-cert', 'Proof', ProductInfoCertComponent],
  ['transfer-cert', 'Transfer', TransferCertComponent],
])('%s shares the link that it shows, and only once there is one', async (screen, subject, component) => {
  let confirm!: (link: CertificateLink) => void;
  const create = vi.fn(() => new Promise<CertificateLink>((resolve) => (confirm = resolve)));
  const { modal, overlay, logScreen, shareLink, buttons } = await open(component, create);
  expect([buttons().length, overlay.querySelector('angular-qr-code')]).toEqual([0, null]);

  confirm(created);
  await vi.waitFor(() => {
    modal.detectChanges();
    buttons()[0]!.click();
  });

  expect(shareLink).toHaveBeenCalledExactlyOnceWith(`Share.subject${subject}`, `Share.message${subject}`, link);
  expect(logScreen.mock.calls.map(([name]) => name as string)).toEqual([screen, `${screen}-share`]);
  expect(create).toHaveBeenCalledOnce();
});

it('a failure is told, and another try sends a new transaction', async () => {
  const create = vi.fn(async () => created).mockRejectedValueOnce(new Error('refused'));
  const { modal, overlay, buttons } = await open(TransferCertComponent, create);
  await modal.whenStable();
  expect(overlay.textContent).toContain('TransferCertificate.codeNotCreated');

  buttons()[0]!.click();
  await modal.whenStable();
  expect(overlay.querySelector('angular-qr-code')).not.toBeNull();
  expect(create).toHaveBeenCalledTimes(2);
});

it('a transaction that is not confirmed in time is waited for again, and never sent twice', async () => {
  vi.useFakeTimers();
  let confirm!: (link: CertificateLink) => void;
  const create = vi.fn(() => new Promise<CertificateLink>((resolve) => (confirm = resolve)));
  const { modal, overlay, buttons } = await open(TransferCertComponent, create);

  await vi.advanceTimersByTimeAsync(90_000);
  modal.detectChanges();
  expect(overlay.textContent).toContain('TransferCertificate.codeUnconfirmed');
  buttons()[0]!.click();
  modal.detectChanges();
  expect(overlay.textContent).not.toContain('TransferCertificate.codeUnconfirmed');

  confirm(created);
  await vi.advanceTimersByTimeAsync(0);
  modal.detectChanges();
  expect(overlay.querySelector('angular-qr-code')).not.toBeNull();
  expect(create).toHaveBeenCalledOnce();
});

it('a code that is there at once is announced after the name of its dialog', async () => {
  vi.useFakeTimers();
  const { modal, overlay } = await open(TransferCertComponent, async () => created);
  const announcedAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time);
    modal.detectChanges();
    return overlay.querySelector('[aria-live]')!.textContent.trim();
  };
  expect(await announcedAfter(0)).toBe('');
  expect(overlay.querySelector('angular-qr-code')).not.toBeNull();
  expect(await announcedAfter(500)).toBe('');
  expect(await announcedAfter(500)).toBe('Scan.scanQrCode');
});

it.each([
  [{ returnValues: { _tokenId: '2' } }, true],
  [{ returnValues: { _tokenId: '3' } }, false],
  [{ returnValues: { _tokenId: '2' }, network: 'polygon' }, true],
  [{ returnValues: { _tokenId: '2' }, network: 'mainnet' }, false],
  [{}, true],
])('the transfer closes when its own certificate leaves the wallet: %j, %s', async (event, closes) => {
  const { modal, dismiss } = await open(TransferCertComponent, async () => created);
  modal.componentRef.setInput('network', 'polygon');
  TestBed.inject(Events).publish('TransferFrom', event);
  expect(dismiss).toHaveBeenCalledTimes(closes ? 1 : 0);
});
