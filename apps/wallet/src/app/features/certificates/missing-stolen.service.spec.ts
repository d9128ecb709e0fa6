import { TestBed } from '@angular/core/testing';
import { lastValueFrom } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { MissingStolenService } from './missing-stolen.service';

afterEach(() => vi.useRealTimers());

it.each([
  ['answers', async () => false, true],
  ['fails', () => Promise.reject(new Error('no node')), false],
  ['is silent', () => new Promise(() => undefined), false],
])('gives the flags of the certificate’s network, or none, when the chain %s', async (_what, isStolen, isMissing) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  const getWalletInstance = async (network: string) => ({
    methods: { isMissing: async (id: string) => network === 'norelle' && id === '7', isStolen },
  });
  TestBed.configureTestingModule({ providers: [provideZerlin({ getWalletInstance })] });

  const flags = lastValueFrom(TestBed.inject(MissingStolenService).isLostOrStolen('7', 'norelle'));
  await vi.runAllTimersAsync();

  expect(await flags).toEqual({ isMissing, isStolen: false });
});
