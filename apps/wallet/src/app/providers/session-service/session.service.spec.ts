import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppResume } from '../../native/app-resume';
import { BackupService } from '../backup-service/backup.service';
import { SessionService } from './session.service';

const logout = vi.fn();
const $resume = new Subject<void>();
let session: SessionService;

beforeEach(() => {
  vi.useFakeTimers();
  logout.mockReset();
  TestBed.configureTestingModule({
    providers: [
      { provide: AppResume, useValue: { $resume } },
      { provide: BackupService, useValue: { logout } },
    ],
  });
  session = TestBed.inject(SessionService);
  return () => vi.useRealTimers();
});

it('locks every five minutes, however short ago the user was there', () => {
  vi.advanceTimersByTime(299_000);
  session.isAuth = true;

  vi.advanceTimersByTime(999);
  expect(session.isAuth).toBe(true);
  vi.advanceTimersByTime(1);
  expect(session.isAuth).toBe(false);
  expect(logout).toHaveBeenCalledOnce(); // the cloud drive is left, too
});

it('locks when the phone was put away for as long, with its clock standing still', () => {
  session.isAuth = true;
  vi.setSystemTime(Date.now() + 299_000);
  $resume.next();
  expect(session.isAuth).toBe(true);

  vi.setSystemTime(Date.now() + 1000);
  $resume.next();
  expect(session.isAuth).toBe(false);
});
