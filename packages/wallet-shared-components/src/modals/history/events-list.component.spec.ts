import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import 'dayjs/locale/fr';
import { expect, it } from 'vitest';
import { EventsListComponent } from './events-list.component';

async function show(inputs: object, lang?: string) {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang })] });
  const list = TestBed.createComponent(EventsListComponent);
  for (const [name, value] of Object.entries(inputs)) list.componentRef.setInput(name, value);
  await list.whenStable();
  return { list, find: (selector: string) => (list.nativeElement as HTMLElement).querySelector<HTMLElement>(selector) };
}

it.each([
  [{ category: 'material', medias: [{ type: 'icon', url: 'https://brand.test/a.png' }] }, 'https://brand.test/a.png'],
  [{ category: 'assembly' }, '/assets/imgs/Manufacture.png'],
  [{ category: 'constructor' }, undefined],
])('the item %j shows the picture %s', async (item, picture) => {
  const { find } = await show({ events: [item], eventType: 'transparency' });

  expect(find('.avatar img')?.getAttribute('src')).toBe(picture);
});

it.each([
  ['en-US', 'January 15, 2020 3:07 PM'],
  ['fr-FR', '15 janvier 2020 15:07'],
  ['de', '15. Januar 2020 um 15:07'], // which dayjs has not loaded
])('in the language %s, a date reads %j', async (lang, text) => {
  const { find } = await show({ events: [{ date: new Date(2020, 0, 15, 15, 7) }] }, lang);

  expect(find('.date')?.textContent).toBe(text);
});

it.each([
  [undefined, true],
  ['', false],
])('in a list for the address %j, an item without one is the wallet’s own: %s', async (address, isOwn) => {
  const { find } = await show({ events: [{ title: 'Repair' }], address });

  expect(!!find('ion-icon')).toBe(isOwn);
});

it('a tapped item slides in with its cleaned text and the focus, and the close button gives both back', async () => {
  const events = [{ title: 'Origin' }, { title: 'Movement', description: '<p onclick="steal()">Swiss</p>' }];
  const { list, find } = await show({ events, eventType: 'swissmade', isSlide: true });
  const tapped: number[] = [];
  list.componentInstance.onClickViewMore.subscribe((index) => tapped.push(index));

  find('.eventMain_1 button')!.click();
  await list.whenStable();
  expect(tapped).toEqual([1]);
  expect(find('.internalSlide.event_1:not([inert])')!.innerHTML).toContain('<p>Swiss</p>');
  expect(document.activeElement).toBe(find('.internalSlide button'));

  find('.internalSlide button')!.click();
  await list.whenStable();
  expect(find('[inert]')).toBe(find('.internalSlide'));
  expect(document.activeElement).toBe(find('.eventMain_1 button'));
});
