import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { AddressFormComponent } from './address-form.component';

const address = `0x${'aB'.repeat(20)}`;

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['an address', async () => `${address}\n`, [address], ''],
  ['another text', async () => 'my shopping list', [], 'CertificateInfos.nftClaimInputError'],
  ['nothing, as the read is refused', () => Promise.reject(new Error('Not allowed')), [], ''],
])('submits only a valid address after pasting %s', async (_, readText, submitted, error) => {
  vi.stubGlobal('navigator', { userAgent: '', clipboard: { readText } });
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const form = TestBed.createComponent(AddressFormComponent);
  const shown = form.nativeElement as HTMLElement;
  const claims: string[] = [];
  form.componentInstance.claim.subscribe((value) => claims.push(value));
  await form.whenStable();

  shown.querySelector<HTMLElement>('.field button')!.click();
  await new Promise((next) => setTimeout(next));
  await form.whenStable();
  shown.querySelector('form')!.dispatchEvent(new Event('submit'));

  expect(claims).toEqual(submitted);
  expect(shown.querySelector('.error')!.textContent.trim()).toBe(error);
});
