import { Component, input, output } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { PlayerComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { expect, it } from 'vitest';
import { YoutubeMediaComponent } from './youtube-media.component';

/** Loads when the test says so. */
@Component({ selector: 'lib-player', template: '' })
class PlayerDoubleComponent {
  readonly mediaType = input<string>();
  readonly url = input<string>();
  readonly loaded = output();
}

const film = (id: string) => ({ type: 'youtube', url: `https://www.youtube.com/embed/${id}`, preview: `${id}.jpg` });

it.each([
  ['gone, when the same film is read again', [{ media: film('sandboxFilm') }], false],
  ['back, when another film takes its place', [{ media: film('anotherFilm') }], true],
  ['back, when the slide comes into view again', [{ isCurrent: false }, { isCurrent: true }], true],
])('once the player has loaded, the still is %s', async (_what, changes, isBack) => {
  TestBed.overrideComponent(YoutubeMediaComponent, {
    remove: { imports: [PlayerComponent] },
    add: { imports: [PlayerDoubleComponent] },
  });
  const slide = TestBed.createComponent(YoutubeMediaComponent);
  const hasStill = () => !!slide.debugElement.query(By.css('lib-picture'));
  const set = async (inputs: object) => {
    for (const [name, value] of Object.entries(inputs)) slide.componentRef.setInput(name, value);
    await slide.whenStable();
  };
  await set({ media: film('sandboxFilm') });
  expect(hasStill()).toBe(true);
  (
    slide.debugElement.query(By.directive(PlayerDoubleComponent)).componentInstance as PlayerDoubleComponent
  ).loaded.emit();
  await slide.whenStable();
  expect(hasStill()).toBe(false);

  for (const inputs of changes) await set(inputs);

  expect(hasStill()).toBe(isBack);
});
