import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { IconComponent, type IconConfig } from './icon.component';

async function draw(icon: IconConfig) {
  const fixture = TestBed.createComponent(IconComponent);
  fixture.componentRef.setInput('icon', icon);
  await fixture.whenStable();
  const box = fixture.nativeElement as HTMLElement;
  return {
    box,
    glyph: box.querySelector<HTMLElement>('[class*="icon-"]'),
    image: box.querySelector('img'),
  };
}

it.each<[IconConfig['name'], number]>([
  ['icon-check', 0],
  ['icon-warning', 2],
  ['big icon-metamask', 58],
])('%s has %i layers', async (name, count) => {
  const { glyph } = await draw({ name });

  expect(glyph?.className).toBe(name);
  expect([...glyph!.children].map((layer) => layer.className)).toEqual(
    Array.from({ length: count }, (_, index) => `path${index + 1}`),
  );
});

it.each([
  [undefined, 'var(--color-new-grey)'],
  [null, 'var(--color-new-grey)'],
  ['', 'var(--color-new-grey)'],
  ['transparent', 'transparent'],
])('with the background %j its box is %s', async (backgroundColor, shown) => {
  const { box } = await draw({ name: 'icon-check', backgroundColor });

  expect(box.style.backgroundColor).toBe(shown);
});

it('shows a picture only if it has an address, after the icon', async () => {
  const { image, glyph } = await draw({ name: 'icon-bell', image: { url: 'a.png', width: '20px' } });
  expect(image).toMatchObject({ alt: '', style: { width: '20px' } });
  expect(image!.getAttribute('src')).toBe('a.png');
  expect(glyph!.compareDocumentPosition(image!)).toBe(Node.DOCUMENT_POSITION_FOLLOWING);

  expect((await draw({ image: { url: '' } })).image).toBeNull();
});
