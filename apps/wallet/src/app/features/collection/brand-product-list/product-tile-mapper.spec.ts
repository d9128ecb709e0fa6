import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { deployment } from '@zerlin/deployment';
import { expect, it } from 'vitest';
import { IssuerApprovals } from '../../certificates/brands/issuer-approvals';
import type { HeldCertificate } from '../../certificates/reading/held-certificate';
import { productTileMapper } from './product-tile-mapper';

const $schema = `${deployment.services.schemas}/version2/ZerlinProductCertificate-i18n.json`;
const medias = [
  { type: 'product', mediaType: 'picture', url: 'https://brand.example/bag.png' },
  { type: 'brandItemBackgroundPicture', mediaType: 'picture', url: 'https://brand.example/paper.png' },
];
const certificate = {
  certificateId: '7',
  network: 'polygon',
  issuer: { identity: { address: '0xBrand' } },
  content: { data: { $schema, name: 'Corso', medias } },
} as unknown as HeldCertificate;

it.each([
  ['the usual tile', undefined],
  ['the tile of another look', () => 'https://brand.example/slide.png'],
])('%s has the pictures of an approved issuer only', (_, pictureOf) => {
  const approval = signal<boolean | undefined>(undefined);
  TestBed.configureTestingModule({ providers: [{ provide: IssuerApprovals, useValue: { isApproved: approval } }] });
  const toTile = TestBed.runInInjectionContext(() => productTileMapper(pictureOf));
  const product = { certificate, isLoading: false };

  for (const isApproved of [undefined, false, true, false]) {
    approval.set(isApproved);
    const tile = toTile(product);
    expect(tile).toMatchObject({ name: 'Corso', isApproved });
    expect(JSON.stringify(tile).includes('brand.example')).toBe(!!isApproved);
    expect(toTile(product)).toBe(tile); // a list redraws only what has changed
  }
});

it.each([
  ['that was altered is not verified', { isAuthentic: false }, false],
  ['that could not be checked may be genuine', { isAuthentic: false, isUnchecked: true }, true],
])('the content of an approved brand %s', (_, checks, isApproved) => {
  TestBed.configureTestingModule({ providers: [{ provide: IssuerApprovals, useValue: { isApproved: () => true } }] });
  const content = { ...certificate.content!, ...checks };
  const toTile = TestBed.runInInjectionContext(() => productTileMapper());
  const tile = toTile({ certificate: { ...certificate, content }, isLoading: false });

  expect(tile).toMatchObject({ isApproved });
  expect(JSON.stringify(tile)).toContain('brand.example'); // as on its passport
});

it.each([
  ['a shared link’s promise', false, false, true, undefined],
  ['a promise that no brand can keep', false, true, false, false],
  ['a deferred claim', true, false, false, true],
])('%s under an approved brand’s name', (_, isAuthentic, isRefuted, isUnchecked, isApproved) => {
  TestBed.configureTestingModule({ providers: [{ provide: IssuerApprovals, useValue: { isApproved: () => true } }] });
  const content = { ...certificate.content!, isAuthentic };
  const tile = TestBed.runInInjectionContext(() => productTileMapper())({
    certificate: { ...certificate, content, addedToPendingAt: 'today', isRefuted },
    isLoading: false,
  });

  expect(tile).toMatchObject({
    name: 'Corso',
    isPending: true,
    isUnchecked,
    isApproved,
  });
  expect(JSON.stringify(tile).includes('brand.example')).toBe(!!isApproved);
});
