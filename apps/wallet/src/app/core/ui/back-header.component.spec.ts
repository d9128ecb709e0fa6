import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { NavigationService } from '../platform/navigation.service';
import { BackHeaderComponent } from './back-header.component';

@Component({ imports: [BackHeaderComponent], template: '<app-back-header title="FAQ.title" />' })
class AnyPage {}

it('names no element by a translation key', async () => {
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: NavigationService, useValue: {} }],
  });
  const page = TestBed.createComponent(AnyPage);
  await page.whenStable();
  const shown = page.nativeElement as HTMLElement;
  expect(shown.querySelector('h1')!.textContent).toBe('FAQ.title');
  expect(shown.querySelector('[title]')).toBeNull();
});
