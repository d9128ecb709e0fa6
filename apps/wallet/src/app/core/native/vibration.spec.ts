import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { Haptics } from '@capacitor/haptics';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { VibrationService } from './vibration';

vi.mock('@capacitor/haptics', () => ({ Haptics: { vibrate: vi.fn(() => new Promise(() => undefined)) } }));

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('starts the second vibration as the first ends', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const vibrate = vi.mocked(Haptics.vibrate);

  void TestBed.inject(VibrationService).vibrateRepeat();
  await vi.advanceTimersByTimeAsync(599);
  expect(vibrate.mock.calls).toEqual([[{ duration: 600 }]]);

  await vi.advanceTimersByTimeAsync(1);
  expect(vibrate.mock.calls).toEqual([[{ duration: 600 }], [{ duration: 600 }]]);
});
