import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { deployment } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { expect, it, vi } from 'vitest';
import { ProductInfoTransparencyItemsComponent } from './product-info-transparency-items.component';

const picture = { mediaType: 'picture', url: 'https://brand.example/steel.jpg' };
const youtubeFilm = { mediaType: 'youtube', url: 'https://youtu.be/a1B2c3D4e5F' };
const website = { mediaType: 'video', url: 'https://film.example/42' };

it.each([
  ['a genuine product', true, [picture, youtubeFilm, website]],
  ['a forgery, whose website could ask for the recovery phrase', false, [picture, youtubeFilm]],
])('an item of %s opens with what it may frame', async (_, isIdentityVerified, medias) => {
  const transparencyItems = [{ title: 'Steel', description: 'Recycled', medias: [picture, youtubeFilm, website] }];
  const $schema = `${deployment.services.schemas}/version1/ZerlinProductCertificate-i18n.json`;
  const certificate = {
    content: { isAuthentic: true, data: { $schema, transparencyItems } },
    issuer: { identity: {}, isIdentityAuthentic: true, isIdentityVerified },
  };
  const onTransparencyItemClick = vi.fn();
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const list = TestBed.createComponent(ProductInfoTransparencyItemsComponent);
  list.componentRef.setInput('certificate', certificate as unknown as CertificateSummary);
  list.componentRef.setInput('onTransparencyItemClick', onTransparencyItemClick);
  await list.whenStable();
  (list.nativeElement as HTMLElement).querySelector<HTMLButtonElement>('li button')!.click();

  expect(onTransparencyItemClick).toHaveBeenCalledWith(expect.objectContaining({ medias }));
});
