import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ScreenPictures } from '../../core/native/screen-pictures';
import { NoPicturesComponent } from './no-pictures.component';

@Component({
  imports: [NoPicturesComponent],
  template: `<app-no-pictures>legal winner</app-no-pictures>`,
})
class WordsPage {}

it('words are in the DOM only while the phone takes no pictures, and it takes some again once their page is left', async () => {
  let stopPictures!: () => void;
  let takesPictures = true;
  const pictures: ScreenPictures = {
    forbid: () =>
      new Promise((resolve) => {
        stopPictures = () => {
          takesPictures = false;
          resolve();
        };
      }),
    allow: () => void (takesPictures = true),
  };
  TestBed.configureTestingModule({ providers: [{ provide: ScreenPictures, useValue: pictures }] });
  const page = TestBed.createComponent(WordsPage);
  const element = page.nativeElement as HTMLElement;
  document.body.append(element);
  const state = async () => {
    await page.whenStable();
    return { text: element.textContent, takesPictures };
  };
  const hidden = { text: '', takesPictures: true };
  const shown = { text: 'legal winner', takesPictures: false };

  expect(await state()).toEqual(hidden);
  stopPictures();
  await expect.poll(state).toEqual(shown);

  element.dispatchEvent(new CustomEvent('ionViewDidLeave')); // Ionic keeps the page
  expect(await state()).toEqual(hidden);
  element.dispatchEvent(new CustomEvent('ionViewWillEnter'));
  expect(await state()).toEqual(hidden);
  stopPictures();
  await expect.poll(state).toEqual(shown);

  page.destroy();
  expect(takesPictures).toBe(true);
});
