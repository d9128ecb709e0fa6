import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { environment } from '../../../environments/environment';
import { IfNotWhitelabelDirective } from './if-not-whitelabel.directive';

@Component({ imports: [IfNotWhitelabelDirective], template: '<a *appIfNotWhitelabel>Get the app</a>' })
class LandingComponent {}

const { name } = environment;
afterEach(() => (environment.name = name));

it.each([
  ['zerlin', 'Get the app'],
  ['Zerlin', ''],
  [name, ''],
])('in the edition %s the landing page offers: %s', async (edition, offer) => {
  environment.name = edition;
  const page = TestBed.createComponent(LandingComponent);
  await page.whenStable();
  expect((page.nativeElement as HTMLElement).textContent).toBe(offer);
});
