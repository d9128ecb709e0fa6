import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { firstValueFrom, skip } from 'rxjs';
import { expect, it } from 'vitest';
import { NavigationService } from './navigation.service';

@Component({ template: '' })
class AnyPage {}

/** Visits the pages one after the other, then goes back by as many taps. */
async function goBackFrom(urls: string[], taps = 1): Promise<NavigationService> {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: '', pathMatch: 'full', redirectTo: 'list' },
        { path: '**', component: AnyPage },
      ]),
    ],
  });
  const navigation = TestBed.inject(NavigationService);
  TestBed.inject(Router).setUpLocationChangeListener();
  for (const url of urls) await TestBed.inject(Router).navigateByUrl(url);
  const arrived = firstValueFrom(navigation.currentRoute.pipe(skip(1)));
  for (let tap = 0; tap < taps; tap++) navigation.back();
  await arrived;
  return navigation;
}

it('goes back to the page before', async () => {
  const { history } = await goBackFrom(['/list?a=1', '/scan']);
  expect(history).toEqual(['/list?a=1', '/list?a=1']);
});

it('goes to the first page when there is none before', async () => {
  const { history } = await goBackFrom(['/scan']);
  expect(history).toEqual(['/list']);
});

it('goes one page back after a double tap', async () => {
  const { history } = await goBackFrom(['/list', '/thread', '/options'], 2);
  await new Promise((resolve) => setTimeout(resolve)); // a second step would follow at once
  expect(history).toEqual(['/list', '/thread', '/thread']);
  expect(TestBed.inject(Router).url).toBe('/thread');
});
