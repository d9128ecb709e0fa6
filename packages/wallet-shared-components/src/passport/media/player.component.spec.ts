import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { FilmOpener } from './film-opener';
import { PlayerComponent } from './player.component';

const film = 'https://www.youtube.com/embed/a1B2c3D4e-_';
const sandboxed = 'allow-scripts';

it.each([
  ['youtube', 'https://youtu.be/a1B2c3D4e-_?t=42', [film, null]],
  ['video', 'https://youtu.be/a1B2c3D4e-_', [film, null]],
  ['video', 'https://film.example/42', ['https://film.example/42', sandboxed]],
  ['youtube', 'https://www.youtube.com/shorts/42', undefined],
  ['video', '/backup-words', undefined],
  ['video', 'javascript:steal()', undefined],
  ['youtube', undefined, undefined],
])('a medium of type %s at %s is framed as %j', async (mediaType, url, frame) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const player = TestBed.createComponent(PlayerComponent);
  player.componentRef.setInput('mediaType', mediaType);
  player.componentRef.setInput('url', url);
  await player.whenStable();

  const element = player.nativeElement as HTMLElement;
  const iframe = element.querySelector('iframe');
  expect(iframe ? [iframe.src, iframe.getAttribute('sandbox')] : undefined).toEqual(frame);
  expect(element.querySelectorAll('[role="alert"]')).toHaveLength(frame ? 0 : 1);
});

it('opens the page of a film that YouTube does not play inside the app', async () => {
  const open = vi.fn();
  const providers = [provideTranslateService(), { provide: FilmOpener, useValue: { open } }];
  TestBed.configureTestingModule({ providers });
  const player = TestBed.createComponent(PlayerComponent);
  const loaded = vi.fn();
  player.componentInstance.loaded.subscribe(loaded);
  player.componentRef.setInput('url', film);
  await player.whenStable();

  const element = player.nativeElement as HTMLElement;
  expect(element.querySelector('iframe')).toBeNull();
  expect(loaded).toHaveBeenCalledOnce(); // or a preview would cover the button
  element.querySelector('button')!.click();
  expect(open).toHaveBeenCalledExactlyOnceWith('https://www.youtube.com/watch?v=a1B2c3D4e-_');
});
