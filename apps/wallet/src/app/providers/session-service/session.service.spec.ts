import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { BackupService } from '../backup-service/backup.service';
import { SessionService } from './session.service';

it('locks every five minutes, however short ago the user was there', () => {
  vi.useFakeTimers();
  const logout = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: BackupService, useValue: { logout } }] });
  const session = TestBed.inject(SessionService);
  vi.advanceTimersByTime(299_000);
  session.isAuth = true;

  vi.advanceTimersByTime(999);
  expect(session.isAuth).toBe(true);
  vi.advanceTimersByTime(1);
  expect(session.isAuth).toBe(false);
  expect(logout).toHaveBeenCalledOnce(); // the cloud drive is left, too
  vi.useRealTimers();
});
