import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { storageKeys } from '../../../config/storage-keys';
import { Keystore } from '../../../../test/keystore';
import { PhraseStore } from './phrase-store';
import { SecretStore } from './secret-store';
import { UnavailableStoreError } from './store-errors';

vi.mock('./word-list', () => {
  throw new Error('offline');
});

it('neither reports the phrase as lost nor creates one when the word list can’t be loaded', async () => {
  const keystore = new Keystore();
  keystore.texts.set(storageKeys.mnemonic, 'old');
  TestBed.configureTestingModule({ providers: [keystore.provider] });
  await TestBed.inject(SecretStore).open();

  await expect(TestBed.inject(PhraseStore).createIfAbsent(() => 'new')).rejects.toThrow(UnavailableStoreError);
  expect(keystore.set).not.toHaveBeenCalled();
});
