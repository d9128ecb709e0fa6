import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { InPageDirective } from './in-page.directive';

@Component({
  selector: 'app-look',
  imports: [InPageDirective],
  template: `
    <ng-container *appInPage>
      <header>{{ title() }}</header>
      <main></main>
    </ng-container>
  `,
})
class LookComponent {
  readonly title = title;
}

@Component({
  imports: [LookComponent],
  template: `
    @if (isShown()) {
      <app-look />
    }
    <footer></footer>
  `,
})
class PageComponent {
  readonly isShown = isShown;
}

const title = signal('Collection');
const isShown = signal(true);

it('places the header and the content of a look in its page, and takes them away with the look', async () => {
  const page = TestBed.createComponent(PageComponent);
  const partsOfPage = async () => {
    await page.whenStable();
    return [...(page.nativeElement as HTMLElement).children].map(
      ({ localName, textContent }) => localName + textContent,
    );
  };
  expect(await partsOfPage()).toEqual(['app-look', 'headerCollection', 'main', 'footer']);

  title.set('Sammlung');
  expect(await partsOfPage()).toEqual(['app-look', 'headerSammlung', 'main', 'footer']);

  isShown.set(false);
  expect(await partsOfPage()).toEqual(['footer']);
});
