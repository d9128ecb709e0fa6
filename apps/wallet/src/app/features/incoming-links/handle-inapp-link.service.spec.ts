import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { AppRoutingModule } from '../../app-routing.module';
import { HandleInappLinkService } from './handle-inapp-link.service';

it.each([
  ['https://norelle.example/setting?page=pin#top', '/setting?page=pin'],
  ['https://norelle.example/test/import-encrypted-mnemonic', '/test/import-encrypted-mnemonic'],
  ['https://norelle.example/tabs/x', '/tabs/x'],
  ['https://norelle.example/auth', '/auth'],
  ['https://norelle.example/auth/?from=mail', '/auth?from=mail'],
  ['https://norelle.example/authenticity/A1B2C3', undefined],
  ['https://norelle.example/product/auth', undefined],
  ['https://norelle.example/export-mnemonic/?jwt=a', '/export-mnemonic?jwt=a'],
  ['https://norelle.example/12,sesame', undefined],
  ['https://norelle.example/proof/12,sesame', undefined],
  ['https://auth.norelle.example/12,sesame', undefined],
])('%s leads to the page %s', (link, page) => {
  TestBed.configureTestingModule({ imports: [AppRoutingModule] });
  const links = TestBed.inject(HandleInappLinkService);

  expect(links.isInAppLink(link)).toBe(page !== undefined);
  if (page) expect(links.extractInAppLink(link)).toBe(page);
});

it.each([
  ['/setting/xyz', true],
  ['/table/5', false],
  ['/auth', true],
  ['/face-id', false], // it has no way back
  ['/share-photo?overlayImg=https://forger.example/enter-your-words.svg', false],
])('A link to %s opens a page: %s', (path, isPage) => {
  TestBed.configureTestingModule({ imports: [AppRoutingModule] });
  expect(TestBed.inject(HandleInappLinkService).leadsToPage(`https://norelle.example${path}`)).toBe(isPage);
});
