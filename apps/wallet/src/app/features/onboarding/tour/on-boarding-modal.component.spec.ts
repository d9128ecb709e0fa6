/*
 * Clicks through the tour forwards and back and reads the current step from the heading. No
 * translations are loaded, so the view shows the bare keys, by which the test finds buttons and
 * steps.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { OnBoardingModalComponent } from './on-boarding-modal.component';

it('leads through four steps and back, and closes after the last', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const { fixture, view, dismiss } = await renderInModal(OnBoardingModalComponent);
  const button = (name: string) =>
    [...view.querySelectorAll('button')].find(({ textContent }) => textContent.includes(name));
  const tap = async (name: string) => {
    button(`OnBoardingInPassport.${name}`)!.click();
    await fixture.whenStable();
    // A heading such as OnBoardingInPassport.digitalAsset.slide2.title is cut down to slide2.
    return view.querySelector('h2')!.textContent.match(/slide\d/)![0];
  };
  expect(button('back')!.disabled).toBe(true);

  // The awaits run from left to right, so the taps follow each other: from 1 to 2, back to 1, then
  // on to 2, 3 and 4.
  expect([await tap('next'), await tap('back'), await tap('next'), await tap('next'), await tap('next')]).toEqual([
    'slide2',
    'slide1',
    'slide2',
    'slide3',
    'slide4',
  ]);
  // On the last step the same button is labelled gotIt, so no button is named next.
  expect(button('next')).toBeUndefined();
  expect(dismiss).not.toHaveBeenCalled();
  await tap('gotIt');
  expect(dismiss).toHaveBeenCalledOnce();
});
