import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { WalletSignMessageModalComponent } from './wallet-sign-message-modal.component';

it.each([
  ['a message', '{}', false, true],
  ['typed data', '{"types":{"Vote":[]},"message":{}}', true, true],
  ['typed data that can not be shown as it would be signed', '{}', true, false],
])('asks for a signature of %s', async (_, message, isTypedData, canSign) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const { view } = await renderInModal(WalletSignMessageModalComponent, { message, isTypedData });
  expect(view.querySelector<HTMLButtonElement>('[color=primary]')!.disabled).toBe(!canSign);
});
