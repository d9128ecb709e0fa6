import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { TransparencyService } from './transparency.service';

function fetchDocument(url: string) {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const reply = TestBed.inject(TransparencyService).fetchDocument(url);
  return { reply, requests: TestBed.inject(HttpTestingController) };
}

it.each([
  ['http://brand.example/?next=http://other.example', 'https://brand.example/?next=http://other.example'],
  ['https://brand.example/a.json', 'https://brand.example/a.json'],
])('the document at %s is read from %s', async (url, read) => {
  const { reply, requests } = fetchDocument(url);
  requests.expectOne(read).flush([
    { title: 'Leather', subtitle: 7, detail: 'none', date: 'today' },
    { title: 'a'.repeat(100_000) }, // laid out in one row, it can freeze the page
    { detail: { description: 'Tanned for nine months' } },
    null,
    { title: {}, subtitle: '', type: 'impact', detail: {} },
  ]);

  expect(await reply).toEqual([
    { title: 'Leather' },
    { title: 'a'.repeat(1000) },
    { detail: { description: 'Tanned for nine months' } },
  ]);
});

it('a reply that is no list is a failure', async () => {
  const { reply, requests } = fetchDocument('/a.json');
  requests.expectOne('/a.json').flush({ title: 'Leather' });

  await expect(reply).rejects.toThrow('Unexpected reply');
});

it('a document that would freeze the page is a failure', async () => {
  const { reply, requests } = fetchDocument('/a.json');
  requests.expectOne('/a.json').flush(Array.from({ length: 100_000 }, () => ({ title: 'a' })));

  await expect(reply).rejects.toThrow('too many values');
});

it('the status of a reply does not matter', async () => {
  const { reply, requests } = fetchDocument('/a.json');
  requests.expectOne('/a.json').flush([{ title: 'Leather' }], { status: 404, statusText: 'Not Found' });

  expect(await reply).toEqual([{ title: 'Leather' }]);
});
