import { UnconfirmedError } from '@zerlin/zerlinjs/unreachable';
import type { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it } from 'vitest';
import { UnreachableError } from '../platform/failures';
import { tellNotOpened } from './tell-if-not-opened';

it.each([
  ['nobody has answered', new UnreachableError(), 'Generic.checkConnection'],
  ['its transaction may still go through', new UnconfirmedError(), 'Error.notOpened'],
  ['somebody has refused', new Error('refused'), 'Error.notOpened'],
])('A page with a proof is not opened: %s', (_why, error, message) => {
  const told: string[] = [];
  const toaster = {
    show: (toast: { message: string }) => told.push(toast.message),
    toastMessage: (text: string) => told.push(text),
  } as unknown as ToasterService;

  tellNotOpened(toaster, error);

  expect(told).toEqual([message]);
});
