import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { ProductInfoTransparencyComponent } from './product-info-transparency.component';

afterEach(() => vi.unstubAllGlobals());

async function open(inputs: object) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  vi.spyOn(console, 'warn').mockReturnValue();
  const modal = TestBed.createComponent(ProductInfoTransparencyComponent);
  const allInputs = { jsonUrl: 'http://brand.example/a.json', logScreen: vi.fn(), onClickViewMore: vi.fn(), ...inputs };
  for (const [name, value] of Object.entries(allInputs)) modal.componentRef.setInput(name, value);
  const find = (selector: string) => [...(modal.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(selector)];
  await vi.waitFor(async () => {
    await modal.whenStable();
    expect(find('[role="progressbar"]')).toEqual([]);
  });
  return { find, ...allInputs };
}

const entry = { title: 'Leather', subtitle: 7, date: '2020', detail: { htmlPage: '<p>Tanned</p>' } };

it('reads the document itself, and opens the page of an entry', async () => {
  const fetch = vi.fn(async () => Response.json([entry, null, 'text']));
  vi.stubGlobal('fetch', fetch);
  const { find, onClickViewMore } = await open({});

  expect(fetch).toHaveBeenCalledExactlyOnceWith('https://brand.example/a.json', expect.anything());
  expect(find('li .texts').map(({ textContent }) => textContent.trim())).toEqual(['Leather']);
  find('li button')[0]!.click();
  expect(onClickViewMore).toHaveBeenCalledWith({
    labelOverride: { description: '<p>Tanned</p>' },
    labelTitle: 'Leather',
  });
});

it.each([
  ['an error', () => Response.json([entry], { status: 500 })],
  ['no list', () => Response.json(entry)],
  ['a document that would freeze the page', () => Response.json(Array.from({ length: 100_000 }, () => entry))],
  ['nothing', () => Promise.reject(new TypeError('Failed to fetch'))],
])('says so, and offers another try, if the server gives %s', async (_, answer) => {
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => answer()),
  );
  const { find } = await open({});

  expect(find('[role="alert"]')).toHaveLength(1);
  expect(find('ion-button')).toHaveLength(1);
});

it('asks no server if its host reads the document', async () => {
  const fetch = vi.fn();
  vi.stubGlobal('fetch', fetch);
  const fetchDocument = vi.fn(async () => [{ title: 'Steel' }]);
  const { find } = await open({ fetchDocument });

  expect(find('li .title').map(({ textContent }) => textContent)).toEqual(['Steel']);
  expect(fetchDocument).toHaveBeenCalledExactlyOnceWith('http://brand.example/a.json');
  expect(fetch).not.toHaveBeenCalled();
});
