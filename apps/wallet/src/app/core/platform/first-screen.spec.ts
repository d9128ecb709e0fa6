import { TestBed } from '@angular/core/testing';
import { Router, RouterPreloader, provideRouter, withPreloading } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { PreloadAfterFirstScreen } from './first-screen';

it('loads the other pages once one shows what it has read, also when some can’t be had', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearInterval', 'Date'] });
  const lost = vi.fn(() => Promise.reject(new Error('offline')));
  const page = vi.fn(async () => []);
  const rare = vi.fn(async () => []);
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [
          { path: '', pathMatch: 'full', children: [] },
          { path: 'lost', loadChildren: lost },
          { path: 'page', loadChildren: page },
          { path: 'rare', loadChildren: rare, data: { preload: false } },
        ],
        withPreloading(PreloadAfterFirstScreen),
      ),
    ],
  });
  TestBed.inject(RouterPreloader).setUpPreloading();

  await TestBed.inject(Router).navigateByUrl('/');
  document.body.innerHTML = '<div role="progressbar"></div>';
  await vi.advanceTimersByTimeAsync(3000);
  expect(page).not.toHaveBeenCalled();
  document.body.innerHTML = '';
  await vi.advanceTimersByTimeAsync(1000);
  expect(page).toHaveBeenCalledOnce();

  await TestBed.inject(Router).navigateByUrl('/?again');
  await vi.advanceTimersByTimeAsync(1000);
  expect(lost).toHaveBeenCalledTimes(2);
  expect(rare).not.toHaveBeenCalled();
  vi.useRealTimers();
});
