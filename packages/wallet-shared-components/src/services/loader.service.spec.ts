import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it } from 'vitest';
import { LoaderService } from './loader.service';

describe('LoaderService', () => {
  let loader: LoaderService;
  const shown = () => loader.loader$.value;
  beforeEach(() => (loader = TestBed.inject(LoaderService)));

  it('hides on one dismiss, however often it was shown, and forgets its title', () => {
    loader.showLoader({ title: 'Importing' });
    loader.showLoader({ label: '' });
    expect(loader.loaderTitle).toBe('Importing');

    loader.dismiss();

    expect(shown()).toBe(false);
    expect(loader.loaderTitle).toBeUndefined();
  });

  it('stays up for a label until any label is given', () => {
    loader.showLoader({ label: 'productDetail' });
    loader.showLoader({ label: 'exportCustomMne' });
    loader.showLoaderWithBlockchain();
    loader.dismiss();
    expect([shown(), loader.fromBlockchain$.value]).toEqual([true, true]);

    loader.dismiss('another');
    expect([shown(), loader.fromBlockchain$.value]).toEqual([false, false]);
  });

  it('can be held by whoever writes the label', () => {
    loader.showLoader();
    loader.loaderLabel = 'photo';
    loader.dismiss();
    expect(shown()).toBe(true);

    loader.dismiss(true);
    expect(shown()).toBe(false);
  });
});
