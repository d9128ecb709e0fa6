import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { doubtOf, type Authenticity } from '../display/authenticity';
import { AuthorDoubt } from './author-doubt';
import { BrandTextComponent } from './brand-text.component';

it.each<[Authenticity, number]>([
  ['genuine', 100_000],
  ['unknown', 100_000],
  ['notGenuine', 5001], // with the ellipsis
])('of a long text, whose author is %s, %i letters are shown', async (verdict, length) => {
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: AuthorDoubt, useValue: () => doubtOf(verdict) }],
  });
  const fixture = TestBed.createComponent(BrandTextComponent);
  const picture = `<img alt="" src="data:image/png;base64,${'A'.repeat(10_000)}">`; // doesn't count
  fixture.componentRef.setInput('text', picture + 'ก'.repeat(100_000));
  await fixture.whenStable();

  expect((fixture.nativeElement as HTMLElement).textContent).toHaveLength(length);
});
