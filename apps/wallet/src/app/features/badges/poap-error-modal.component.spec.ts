import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { PoapErrorModalComponent } from './poap-error-modal.component';

it.each([
  ['cancel', false],
  ['retry', true],
])('says what failed, and answers %s with %s', async (button, answer) => {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: ModalController, useValue: { dismiss } }],
  });
  const modal = TestBed.createComponent(PoapErrorModalComponent);
  modal.componentRef.setInput('title', 'poapErrorModal.title');
  modal.componentRef.setInput('message', 'poapErrorModal.message');
  await modal.whenStable();
  const view = modal.nativeElement as HTMLElement;

  expect(view.textContent).toMatch(/poapErrorModal\.title.*poapErrorModal\.message/s);
  [...view.querySelectorAll('button')].find(({ textContent }) => textContent.includes(button))!.click();

  expect(dismiss).toHaveBeenCalledExactlyOnceWith(answer);
});
