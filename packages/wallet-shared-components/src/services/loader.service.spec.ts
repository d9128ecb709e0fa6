import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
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
