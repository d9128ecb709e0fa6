import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { afterEach, expect, it, vi } from 'vitest';
import { GoogleSignIn } from './google-sign-in';

/** Android runs the methods of its plugins one after the other, and this one waits for a server. */
const getAuthorizationCode = vi.hoisted(() => vi.fn(() => new Promise(() => undefined)));
vi.mock('@capacitor/core', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  registerPlugin: () => ({ initialize: async () => undefined, getAuthorizationCode }),
}));

afterEach(() => vi.restoreAllMocks());

it('nobody is looked for offline, which would hold up the phone’s other plugins', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);

  const account = TestBed.inject(GoogleSignIn).trySilently({ scopes: [], webClientId: '' });
  await expect(account).rejects.toThrow();
  expect(getAuthorizationCode).not.toHaveBeenCalled();
});
