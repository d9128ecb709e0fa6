import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { mockFactoryV2 } from '../../display/samples';
import { CongratOnClaimModalComponent } from './congrat-on-claim-modal.component';

const clearRect = vi.fn();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame'] });
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const pen = new Proxy({}, { get: (_, name) => (name === 'clearRect' ? clearRect : () => undefined) });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  clearRect.mockClear();
});

async function open(inputs: object) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const modal = TestBed.createComponent(CongratOnClaimModalComponent);
  for (const [name, value] of Object.entries({ logScreen: vi.fn(), logEvent: vi.fn(), ...inputs })) {
    modal.componentRef.setInput(name, value);
  }
  await modal.whenStable();
  return modal;
}

const description = 'CertificateInfos.claimCongrat.description';
const neutral = 'requestOwnershipModal.successMessage';
const { content, issuer } = mockFactoryV2;
const unapproved = { ...mockFactoryV2, issuer: { ...issuer, isIdentityVerified: false } };
const nameless = { ...mockFactoryV2, content: { ...content, data: { ...content!.data, name: '' } } };
const badge = { name: 'Fair', serialNumber: [{ type: 'casenumber', value: 'C 1' }] };

it.each([
  ['a certificate', { certificate: mockFactoryV2, descriptionKey: null }, [description, 'Meridian 36', 'HR-36-00412']],
  ['a ready record', { certificate: mockFactoryV2, certificateDisplay: badge, descriptionKey: 'own' }, ['own', 'Fair']],
  ['a product without a name', { certificate: nameless }, [description, '#2', 'HR-36-00412']],
  ['a forgery', { certificate: unapproved }, [neutral, 'Meridian 36', 'HR-36-00412']],
  ['an unknown schema', { certificate: { content: { data: { $schema: 'other' } } } }, [neutral]],
])('what it says of %s', async (_, inputs, texts) => {
  const lines = ((await open(inputs)).nativeElement as HTMLElement).querySelectorAll('p:not(.serial-number), p span');

  expect([...lines].map(({ textContent }) => textContent)).toEqual(texts);
});

it('draws once for each frame, and no more once it has closed', async () => {
  const modal = await open({ certificate: mockFactoryV2 });
  vi.advanceTimersToNextFrame();
  expect(clearRect).toHaveBeenCalledTimes(2);

  modal.destroy();
  vi.advanceTimersToNextFrame();
  expect(clearRect).toHaveBeenCalledTimes(2);
});
