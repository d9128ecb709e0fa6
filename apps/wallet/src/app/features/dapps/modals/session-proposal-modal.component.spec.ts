import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { SessionProposalModalComponent } from './session-proposal-modal.component';

async function propose(inputs: Record<string, unknown>) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const { view, dismiss } = await renderInModal(SessionProposalModalComponent, inputs);
  const rows = [...view.querySelectorAll('li')].map(({ textContent }) => textContent.trim());
  return { view, dismiss, rows, authorise: view.querySelector<HTMLButtonElement>('[color=primary]')! };
}

it('names each permission once', async () => {
  const methods = ['personal_sign', 'wallet_switchEthereumChain', 'eth_sign', 'eth_sendTransaction', 'eth_sign'];
  const { rows, authorise, view, dismiss } = await propose({ methods, canApprove: true });
  expect(rows).toEqual([
    'WalletConnect.v2.permissions.signMessage',
    'wallet_switchEthereumChain',
    'WalletConnect.v2.permissions.sendTransaction',
  ]);
  expect(view.textContent).not.toContain('unsupported');

  authorise.click();
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(true, undefined);
});

it('tells what the wallet lacks, and can then only be refused', async () => {
  const { rows, authorise, view } = await propose({
    methods: ['eth_sign', 'eth_decrypt'],
    unsupportedMethods: ['eth_decrypt', 'Enter your 12 words on abc.app', 'kadena_quicksign_v1', 'eth_\u202e', 'now'],
    unsupportedChains: ['eip155:56', 'eip155:424242', 'Your wallet is out of date', 'solana:main', 'abc.app:1'],
  });
  expect(rows).toEqual(['WalletConnect.v2.permissions.signMessage']);
  const missing = [...view.querySelectorAll('b')].map(({ textContent }) => textContent);
  expect(missing).toEqual([
    expect.stringMatching(/^\w.*, unknown chain \(424242\), solana:main$/),
    'eth_decrypt, kadena_quicksign_v1',
  ]);
  expect(authorise.disabled).toBe(true);
});
