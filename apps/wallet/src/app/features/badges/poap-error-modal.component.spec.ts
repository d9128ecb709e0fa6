import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../test/dialogs';
import { PoapErrorModalComponent } from './poap-error-modal.component';

it.each([
  ['.back-key', false],
  ['[color=primary]', true],
])('says what failed, and answers %s with %s', async (button, answer) => {
  TestBed.configureTestingModule({
    providers: [provideTranslateService()],
  });
  const { view, dismiss } = await renderInModal(PoapErrorModalComponent, {
    title: 'poapErrorModal.title',
    message: 'poapErrorModal.message',
  });
  expect(view.textContent).toMatch(/poapErrorModal\.title.*poapErrorModal\.message/s);
  view.querySelector<HTMLElement>(button)!.click();

  expect(dismiss).toHaveBeenCalledExactlyOnceWith(answer, undefined);
});
