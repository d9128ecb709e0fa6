import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { beforeEach, expect, it, vi } from 'vitest';
import { FilePreview } from '../../../native/file-preview';
import type { MediaCarouselItem } from './media-carousel-item';
import { MediaCarouselFullscreenComponent } from './media-carousel-fullscreen.component';
import { MediaCarouselComponent } from './media-carousel.component';

vi.mock('swiper/element/bundle', () => import('../../../../../../test/swiper'));
vi.mock('@google/model-viewer', () => ({})); // jsdom has no WebGL

type Type = MediaCarouselItem['type'];

const site = 'https://brand.example/';

const openFile = vi.fn<(url: string) => Promise<void>>();
const alert = vi.fn();
const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause');

beforeEach(() => {
  openFile.mockReset().mockResolvedValue();
  play.mockReset().mockResolvedValue();
  pause.mockReset().mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang: 'en' }),
      { provide: FilePreview, useValue: { load: openFile } },
      { provide: ToasterService, useValue: { alert } },
    ],
  });
});

async function show(
  component: typeof MediaCarouselComponent | typeof MediaCarouselFullscreenComponent,
  types: Type[],
  currentMediaIndex = 0,
) {
  const fixture = TestBed.createComponent<MediaCarouselComponent | MediaCarouselFullscreenComponent>(component);
  const page = fixture.nativeElement as HTMLElement;
  const set = async (inputs: object) => {
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  };
  await set({
    carouselItems: types.map((type, index) => ({ type, url: `${site}${type}-${index}` })),
    currentMediaIndex,
    ...(component === MediaCarouselFullscreenComponent && { name: 'Watch' }),
  });
  const container = page.querySelector('swiper-container');
  await vi.waitFor(() => expect(!container || 'swiper' in container).toBe(true));
  await fixture.whenStable();
  return {
    instance: fixture.componentInstance,
    page,
    set,
    tap: async (selector: string) => {
      page.querySelector<HTMLElement>(selector)!.click();
      await fixture.whenStable();
    },
    /** The slide that is not inert, and the buttons over it. */
    state: () => [
      [...page.querySelectorAll<HTMLElement>('swiper-slide')].findIndex(({ inert }) => !inert),
      ...['.ar', '.tab'].filter((button) => page.querySelector(button)),
    ],
  };
}

it.each<[Type[], number, { bullets: number; state: unknown[]; asksFor: number[] }]>([
  [[], 0, { bullets: 0, state: [-1], asksFor: [0] }],
  [['picture'], 0, { bullets: 0, state: [-1], asksFor: [0] }],
  [['ARPrimaryAsset'], 0, { bullets: 0, state: [-1, '.ar'], asksFor: [0] }],
  [['ARPrimaryAsset', 'picture', 'video'], 0, { bullets: 2, state: [0, '.ar'], asksFor: [0] }],
  [['ARPrimaryAsset', 'picture', 'video'], 1, { bullets: 2, state: [1], asksFor: [1] }],
  [['3dModel', 'picture', 'AR'], 0, { bullets: 3, state: [0, '.tab'], asksFor: [] }],
  [['3dModel', 'picture', 'AR'], 2, { bullets: 3, state: [2, '.ar'], asksFor: [2] }],
  [['youtube', 'picture'], 0, { bullets: 2, state: [0, '.tab'], asksFor: [0] }],
])('shows %j at %i', async (types, index, { bullets, state, asksFor }) => {
  const carousel = await show(MediaCarouselComponent, types, index);
  const asked: number[] = [];
  (carousel.instance as MediaCarouselComponent).openFullscreen.subscribe((request) =>
    asked.push(request.currentMediaIndex),
  );

  await carousel.tap('.media');

  expect(carousel.page.querySelectorAll('.bullets i').length).toBe(bullets);
  expect(carousel.state()).toEqual(state);
  expect(asked).toEqual(asksFor);
});

it('opens the file of the AR slide, else the last primary asset, and tells of a failure', async () => {
  openFile.mockRejectedValue(new Error('no viewer'));
  const carousel = await show(MediaCarouselComponent, ['ARPrimaryAsset', 'picture', 'AR', 'ARPrimaryAsset']);
  await carousel.tap('.ar');
  await vi.waitFor(() => expect(alert).toHaveBeenCalledTimes(1));

  await carousel.set({ currentMediaIndex: 1 });
  await carousel.tap('.ar');

  expect(openFile.mock.calls).toEqual([[`${site}ARPrimaryAsset-3`], [`${site}AR-2`]]);
});

it('plays a video 200 ms after it became the current slide', async () => {
  const carousel = await show(MediaCarouselComponent, ['picture', 'video']);
  await vi.waitFor(() => expect(pause).toHaveBeenCalled());
  expect(play).not.toHaveBeenCalled();

  await carousel.set({ currentMediaIndex: 1 });
  expect(play).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(play).toHaveBeenCalledTimes(1));
});

it('counts slides on the full screen, and goes to the slide of a thumbnail', async () => {
  const viewer = await show(MediaCarouselFullscreenComponent, ['ARPrimaryAsset', 'picture', 'AR', 'video']);
  const instance = viewer.instance as MediaCarouselFullscreenComponent;
  const events: unknown[] = [];
  instance.mediaClick.subscribe((index) => events.push(['picked', index]));
  instance.closeFullscreen.subscribe((index) => events.push(['closed', index]));
  Element.prototype.scrollIntoView = vi.fn(); // not in jsdom
  const position = '{{n}} of {{total}}';
  TestBed.inject(TranslateService).setTranslation('en', { CertificateInfos: { view: { position } } });
  await viewer.set({});
  expect(viewer.page.querySelector('p')!.textContent.trim()).toBe('1 of 3');

  await viewer.tap('.thumbnail:nth-child(3)');
  expect(viewer.page.querySelector('p')!.textContent.trim()).toBe('3 of 3');
  expect(viewer.state()).toEqual([2]);
  await viewer.tap('header button');

  expect(events).toEqual([
    ['picked', 2],
    ['closed', 2],
  ]);
});
