import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { mockFactoryV2 } from '../../display/samples';
import { CertificateCardModalComponent } from './certificate-card-modal.component';
import {
  RequestOwnershipFailModalComponent,
  RequestOwnershipSuccessModalComponent,
} from './request-ownership-modals.component';
import { UnavailableActionModalComponent } from './unavailable-action-modal.component';

async function open(component: Type<unknown>, inputs: Record<string, unknown> = {}) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const overlay = document.body.appendChild(document.createElement('ion-modal'));
  const dismiss = vi.fn();
  Object.assign(overlay, { dismiss });
  const modal = TestBed.createComponent(component);
  overlay.append(modal.nativeElement as HTMLElement);
  for (const [name, value] of Object.entries(inputs)) modal.componentRef.setInput(name, value);
  await modal.whenStable();
  return { overlay, dismiss };
}

it.each([
  ['UnavailableActionModal.linkMyWallet', UnavailableActionModalComponent, 'connectToWalletClicked'],
  ['UnavailableActionModal.goToMyWallet', UnavailableActionModalComponent, 'goToWalletClicked'],
  ['CertificateCard.GenerateProof', CertificateCardModalComponent, 'proofLinkModal'],
])('"%s" calls its host and closes its own modal', async (label, component, callback) => {
  const called = vi.fn();
  const certificate = component === CertificateCardModalComponent && { certificateSummary: mockFactoryV2 };
  const { overlay, dismiss } = await open(component, { ...certificate, [callback]: called });

  [...overlay.querySelectorAll('ion-button')].find(({ textContent }) => textContent.trim() === label)!.click();

  expect(called).toHaveBeenCalledOnce();
  expect(dismiss).toHaveBeenCalledOnce();
});

it.each([
  ['success', RequestOwnershipSuccessModalComponent],
  ['error', RequestOwnershipFailModalComponent],
])('the result of a request is told: %s', async (result, component) => {
  const { overlay, dismiss } = await open(component);

  expect(overlay.querySelector('h2')?.textContent).toContain(`requestOwnershipModal.${result}Title`);
  expect(overlay.querySelector('p')?.textContent).toContain(`requestOwnershipModal.${result}Message`);
  overlay.querySelector('button')!.click();
  expect(dismiss).toHaveBeenCalledOnce();
});
