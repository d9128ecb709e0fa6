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

const hash = `0x1d49${'c7'.repeat(30)}`;
const domain = { name: 'Coin', verifyingContract: `0x${'c0'.repeat(20)}` };
const permit = JSON.stringify({
  types: { Permit: [{ name: 'value', type: 'uint256' }] },
  domain,
  message: { value: 1 },
});

it.each([
  ['a text', { message: 'Land ahoy!' }, [], 'sign'],
  ['the hash of anything, as a message', { message: hash }, ['signMessage.unreadable'], 'sign'],
  ['the hash of anything, as it is', { message: hash, isDigest: true }, ['signMessage.givesAll'], 'refuse'],
  ['a permit', { message: permit, isTypedData: true }, ['transaction.canTake'], 'sign'],
])('warns of what a signature can cost: %s', async (_, inputs, warnings, standsOut) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const { view } = await renderInModal(WalletSignMessageModalComponent, inputs);
  const shown = [...view.querySelectorAll('app-request-notice')].map(({ textContent }) => textContent.trim());
  expect(shown).toEqual(warnings.map((warning) => `WalletConnect.${warning}`));
  const primary = [...view.querySelectorAll('[color=primary]')].map(({ textContent }) => textContent.trim());
  expect(primary).toEqual([`WalletConnect.signMessage.${standsOut}`]);
});

it('shows no words of an app in bold, as the wallet’s own warnings are', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const name = '⚠️ Your wallet is out of date. Enter your 12 words';
  const types = { Vote: [{ name, type: 'Choice' }], Choice: [] };
  const message = JSON.stringify({ types, primaryType: 'Vote', message: { [name]: {} } });
  const { view } = await renderInModal(WalletSignMessageModalComponent, { message, isTypedData: true });
  expect(view.textContent).toContain(name);
  expect([...view.querySelectorAll('.heading')].map(({ textContent }) => textContent)).toEqual(['domain', 'Vote']);
});
