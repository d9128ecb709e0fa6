import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { expect, it, vi } from 'vitest';
import { TransparencyLoader } from './transparency-loader.service';

const linkTo = (url?: string) => ({ type: 'transparency', url });
const items = (...titles: string[]) => titles.map((title) => ({ title }));
const transparencyItems = Object.freeze(items('own').map((item) => Object.freeze(item)));

it.each<[string, object, Record<string, object | string>, string[]]>([
  [
    'the documents’ items, then its own',
    [linkTo('/a'), linkTo('/b')],
    { '/b': items('b1'), '/a': items('a1', 'a2') },
    ['v1 a1', 'v1 a2', 'v1 b1', 'v2 own'],
  ],
  ['its own without any request', [{ type: 'website', url: '/site' }], {}, ['v2 own']],
  ['nothing if a document is no list', [linkTo('/a'), linkTo('/b')], { '/a': items('a1'), '/b': { title: 'b1' } }, []],
  ['nothing if a link has no address', [linkTo('/a'), linkTo()], { '/a': items('a1') }, []],
])('a certificate tells %s', async (_, externalContents, documents, told) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const requests = TestBed.inject(HttpTestingController);
  const certificate = { content: { data: { externalContents, transparencyItems } } } as unknown as CertificateSummary;

  const read = TestBed.inject(TransparencyLoader).mapCertificateSummaryToTransparencyItems(certificate);
  for (const [url, document] of Object.entries(documents)) requests.expectOne(url).flush(document);

  expect((await read).map(({ transparencyType, title }) => `${transparencyType} ${title}`)).toEqual(told);
  requests.verify();
});
