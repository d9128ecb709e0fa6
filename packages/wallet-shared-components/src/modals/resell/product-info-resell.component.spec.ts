import { existsSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { ProductInfoResellComponent } from './product-info-resell.component';

it('shows three pictures that the wallet has', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const modal = TestBed.createComponent(ProductInfoResellComponent);
  await modal.whenStable();

  const view = modal.nativeElement as HTMLElement;
  expect(view.querySelector('h2')?.textContent).toBe('CertificateInfos.resell');
  const pictures = [...view.querySelectorAll('img')].map((picture) => picture.getAttribute('src')!);
  expect(pictures.map((src) => existsSync(`apps/wallet/src${src}`))).toEqual([true, true, true]);
});
