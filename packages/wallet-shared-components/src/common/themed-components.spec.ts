import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { Component, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { StyleService } from '../services/style.service';
import { CustomizableButtonComponent } from './customizable-button.component';
import { IconComponent } from './icon.component';
import { ImageRatioFullWidthDirective } from './image-ratio-full-width.directive';
import { JazziconComponent } from './jazzicon.component';

async function show<C>(component: Type<C>, inputs: object = {}) {
  const fixture = TestBed.createComponent(component);
  async function set(values: object): Promise<void> {
    for (const [name, value] of Object.entries(values)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  }
  await set(inputs);
  return { set, instance: fixture.componentInstance, element: fixture.nativeElement as HTMLElement };
}

it('the button follows the style, and reports no tap while it is disabled', async () => {
  const { set, instance, element } = await show(CustomizableButtonComponent, { disabled: 'yes' });
  const button = element.querySelector('ion-button')!;
  const tapped = vi.fn();
  instance.onClick.subscribe(tapped);
  expect(button.style.getPropertyValue('--background')).toBe('#3880ff');
  button.click();

  TestBed.inject(StyleService).initStyle({ buttons: { bgColor: 'gold' } });
  TestBed.inject(StyleService).initStyle({ buttons: { color: 'navy' } });
  await set({ disabled: false });
  button.click();

  expect(button.style.getPropertyValue('--background')).toBe('gold');
  expect(button.style.getPropertyValue('--color')).toBe('navy');
  expect(tapped).toHaveBeenCalledOnce();
});

it('the icon drops the reply for a former name, and is recoloured without a new request', async () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const server = TestBed.inject(HttpTestingController);
  const { set, element } = await show(IconComponent, { name: 'add' });
  await set({ name: 'close', size: '2em' });

  expect(server.expectOne('/svg/add.svg').cancelled).toBe(true);
  server.expectOne('/svg/close.svg').flush('<svg id="close"></svg>');
  await set({ color: 'red' });

  expect(element.innerHTML).toBe('<svg id="close" fill="red" width="2em" height="2em"></svg>');
  server.verify();
});

it('the identicon depends on the first eight digits of an address', async () => {
  async function pictureOf(seed: string | number): Promise<string> {
    const { element } = await show(JazziconComponent, { seed, size: '48' });
    return vi.waitUntil(() => element.innerHTML, 10_000);
  }
  const picture = await pictureOf('0x12ab34cd0000');

  expect(await pictureOf('0x12AB34CDffff')).toBe(picture);
  expect(await pictureOf(0x12ab34cd)).toBe(picture);
  expect(await pictureOf('0x12ab34ce0000')).not.toBe(picture);
});

@Component({ imports: [ImageRatioFullWidthDirective], template: '<img libImageRatioFullWidth alt="" />' })
class PictureComponent {}

it.each([
  [300, 300, '100%'],
  [300, 200, ''],
  [0, 0, ''],
])('a picture that loads at %i by %i gets the width "%s"', async (width, height, cssWidth) => {
  const picture = (await show(PictureComponent)).element.querySelector('img')!;
  Object.defineProperties(picture, { offsetWidth: { value: width }, offsetHeight: { value: height } });
  picture.dispatchEvent(new Event('load'));

  expect(picture.style.width).toBe(cssWidth);
});
