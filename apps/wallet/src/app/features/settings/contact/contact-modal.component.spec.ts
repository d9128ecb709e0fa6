import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { ContactFormEmbed } from './contact-form-embed';
import { ContactModal } from './contact-modal.component';

const stranger = document.createElement('iframe');
const frame = Object.assign(document.createElement('iframe'), { id: 'hs-form-iframe-7' });
const create = vi.fn(({ target }: { target: string }) => document.querySelector(target)!.append(frame));

const send = (eventName: string, source: Window | null = window): boolean =>
  window.dispatchEvent(new MessageEvent('message', { data: { type: 'hsFormCallback', eventName }, source }));

async function open(lang = 'en-US') {
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang }),
      { provide: ContactFormEmbed, useValue: { load: async () => ({ forms: { create } }) } },
    ],
  });
  const modal = await renderInModal(ContactModal, { walletAddress: '0x1', smartphoneModel: 'Pixel 7' });
  await vi.waitFor(() => expect(create).toHaveBeenCalled());
  return modal;
}

beforeEach(() => {
  create.mockClear();
  document.body.append(stranger);
});

afterEach(() => vi.useRealTimers());

it('fills the hidden fields that the form has, and closes once the form itself says that it was sent', async () => {
  const { dismiss } = await open();
  const page = frame.contentDocument!;
  page.body.innerHTML = '<input name="TICKET.smartphone_model"><input name="TICKET.app_usefd"><input name="email">';

  send('onFormReady', frame.contentWindow);
  const values = [...page.querySelectorAll('input')].map(({ value }) => value);
  expect(values).toEqual(['Pixel 7', 'norelle_beauty_wallet', '']);

  send('onFormSubmitted', stranger.contentWindow);
  expect(dismiss).not.toHaveBeenCalled();
  send('onFormSubmitted');
  send('onFormSubmitted');
  expect(dismiss).toHaveBeenCalledExactlyOnceWith({ dismissed: true }, undefined);
});

it('stays open after its time limit if there is a form', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { dismiss } = await open();

  vi.advanceTimersByTime(100_000);

  expect(dismiss).not.toHaveBeenCalled();
});

it.each([
  ['fr-FR', { formId: 'sandbox-form-fr', locale: 'fr' }],
  ['de', { formId: 'sandbox-form-en' }],
])('in %s shows the form %j', async (language, form) => {
  await open(language);

  expect(create).toHaveBeenCalledExactlyOnceWith({ region: 'na1', target: '#hubspotForm', portalId: '1', ...form });
});
