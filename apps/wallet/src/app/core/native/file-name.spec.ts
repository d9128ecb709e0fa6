import { expect, it } from 'vitest';
import { fileNameOf } from './file-name';

const site = 'https://brand.example';

it.for([
  ['/ar/bag.usdz?v=2.1', 'bag.usdz'],
  ['/My%20guide.v2.PDF', 'My-guide.PDF'],
  ['/..%2F..%2FLibrary%2Fwallet.json', 'file.json'],
  [`/${'a'.repeat(300)}.pdf`, `${'a'.repeat(60)}.pdf`],
])('goes by the ending of %s', async ([path, name]) => {
  const ask = () => Promise.reject(new Error('The server need not be asked'));
  expect(await fileNameOf(new URL(path!, site), ask)).toBe(name);
});

it.for<[string, Record<string, string>, string, string?]>([
  ['/', { 'content-type': 'image/svg+xml' }, 'file.svg'],
  ['/v1.2/guide', { 'content-type': 'application/pdf; charset=binary' }, 'guide.pdf'],
  ['/bag', { 'content-type': 'model/vnd.usdz+zip' }, 'bag.usdz'],
  ['/bag', { 'content-type': 'application/octet-stream' }, 'bag.usdz', '/models/17.usdz?signed=1'],
  ['/load.php', { 'content-disposition': 'attachment; filename="Guide.pdf"' }, 'load.pdf'],
  ['/load.aspx', { 'content-type': 'application/../../x' }, 'load.x'],
  ['/load.ashx', { 'content-type': 'application/pdf' }, 'load.pdf'],
  ['/load', {}, 'load.'],
  ['/load', { 'content-type': `${'-'.repeat(200_000)}.` }, `load.${'-'.repeat(200)}`], // read at once
])('asks the server at %s, which says %o', async ([path, headers, name, redirected = path]) => {
  const ask = () => Promise.resolve({ url: new URL(redirected, site).href, headers });
  expect(await fileNameOf(new URL(path, site), ask)).toBe(name);
});
