import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { LoaderService } from './loader.service';

describe('LoaderService', () => {
  let loader: LoaderService;
  const shown = () => loader.isVisible;
  beforeEach(() => (loader = TestBed.inject(LoaderService)));

  it('hides on one dismiss, however often it was shown, and forgets its title', () => {
    loader.showLoader({ title: 'Importing' });
    loader.showLoader({ label: '' });
    expect(loader.loaderTitle).toBe('Importing');

    loader.dismiss();

    expect(shown()).toBe(false);
    expect(loader.loaderTitle).toBeUndefined();
  });

  it('stays up for a label until any label is given', async () => {
    loader.showLoader({ label: 'productDetail' });
    loader.showLoader({ label: 'exportCustomMne' });
    loader.showLoaderWithBlockchain();
    loader.dismiss();
    expect([shown(), await firstValueFrom(loader.fromBlockchain$)]).toEqual([true, true]);

    loader.dismiss('another');
    expect([shown(), await firstValueFrom(loader.fromBlockchain$)]).toEqual([false, false]);
  });

  it('can be held by setting the label directly', () => {
    loader.showLoader();
    loader.loaderLabel = 'photo';
    loader.dismiss();
    expect(shown()).toBe(true);

    loader.dismiss(true);
    expect(shown()).toBe(false);
  });

  it('is shown during work, and hidden when the work succeeds, rejects or throws', async () => {
    expect(await loader.during(async () => [shown(), loader.loaderTitle], { title: 'Importing' })).toEqual([
      true,
      'Importing',
    ]);
    expect([shown(), loader.loaderTitle]).toEqual([false, undefined]);

    const throws = (): never => {
      throw new Error('failed');
    };
    for (const work of [throws, async () => throws()]) {
      await expect(loader.during(work)).rejects.toThrow('failed');
      expect(shown()).toBe(false);
    }
  });

  it('is shown until code has arrived, or counts as missing', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const arrival = loader.load(async () => 'code');
    expect(shown()).toBe(true);
    expect(await arrival).toBe('code');

    const missing = expect(loader.load(() => new Promise(() => undefined))).rejects.toThrow('imported module');
    await vi.advanceTimersByTimeAsync(30_000);
    await missing;
    expect(shown()).toBe(false);
  });

  it('is not hidden by the end of other work, nor by a dismiss, while work is running', async () => {
    await loader.during(async () => {
      await loader.during(async () => undefined);
      loader.dismiss('productDetail');
      expect(shown()).toBe(true);
    });
    expect(shown()).toBe(false);
  });

  it('stays up after work when it was also raised for another page', async () => {
    await loader.during(async () => loader.showLoader());
    expect(shown()).toBe(true);

    loader.dismiss();
    expect(shown()).toBe(false);
  });

  describe('is seen', () => {
    beforeEach(() => {
      vi.useFakeTimers();
      loader = TestBed.runInInjectionContext(() => new LoaderService()); // its timers are the fake ones
    });
    afterEach(() => vi.useRealTimers());

    /** The times at which it appears and disappears, during work that begins and ends at the given ones. */
    async function changes(...work: [number, number][]): Promise<number[]> {
      for (const [start, end] of work) {
        setTimeout(() => void loader.during(() => new Promise((resolve) => setTimeout(resolve, end - start))), start);
      }
      const seen: number[] = [];
      for (let time = 0; time < 2000; time += 10) {
        if (loader.isSeen() !== (seen.length % 2 === 1)) seen.push(time);
        await vi.advanceTimersByTimeAsync(10);
      }
      return seen;
    }

    it.each<[string, [number, number][], number[]]>([
      ['never, if the wait is short', [[0, 290]], []],
      ['after a moment, until it has faded', [[0, 500]], [300, 620]],
      [
        'without a break, if work follows at once',
        [
          [0, 500],
          [550, 600],
          [700, 1000],
        ],
        [300, 1120],
      ],
      [
        'only after a moment again, if work follows later',
        [
          [0, 500],
          [700, 1200],
        ],
        [300, 620, 1000, 1320],
      ],
    ])('%s', async (_when, work, seen) => {
      expect(await changes(...work)).toEqual(seen);
    });

    it('for longer, if something is to appear in its place, and goes on saying the same', async () => {
      const says = () => firstValueFrom(loader.fromBlockchain$);
      const opening = () => new Promise<boolean>((resolve) => setTimeout(() => resolve(shown()), 200));
      const unseen = loader.prolong(opening);
      await vi.advanceTimersByTimeAsync(200);
      expect(await unseen).toBe(false);

      const sending = loader.during(() => new Promise((resolve) => setTimeout(resolve, 500)), { fromBlockchain: true });
      await vi.advanceTimersByTimeAsync(500);
      await sending;
      const opened = loader.prolong(opening);
      await vi.advanceTimersByTimeAsync(190);
      expect([shown(), loader.isSeen(), await says()]).toEqual([true, true, true]);
      await vi.advanceTimersByTimeAsync(10);
      expect([await opened, shown(), await says()]).toEqual([true, false, false]);
    });
  });

  it('passes a press of back on to the latest work, unless any must not be interrupted', async () => {
    const pressed: string[] = [];
    const waitFor = (name: string) => loader.begin({ onBack: () => pressed.push(name) });
    const endings = [waitFor('link'), waitFor('passport')];

    await loader.during(async () => loader.pressBack()); // a transaction
    expect(pressed).toEqual([]);
    loader.pressBack();
    expect(pressed).toEqual(['passport']);

    loader.showLoader();
    loader.pressBack();
    expect(pressed).toEqual(['passport']);
    loader.dismiss();
    for (const end of endings) end();
    expect(shown()).toBe(false);
  });

  it('lets a press of back give up work that sends nothing', async () => {
    expect(await loader.untilBack(async () => 'read')).toBe('read');
    const read = loader.untilBack(() => new Promise(() => undefined));
    loader.pressBack();
    expect(await read).toBeUndefined();
    expect(shown()).toBe(false);
  });
});
