import { Component, SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { beforeEach, describe, expect, it } from 'vitest';
import { ImageSourceService } from './image-source';
import { PipeModule } from './pipe.module';
import { ImageSourcePipe, SafeHtmlPipe, SafePipe } from './pipes';

@Component({ imports: [PipeModule], template: '<div [innerHTML]="text | safeHtml"></div>' })
class DescriptionComponent {
  readonly text = `<p>Made in <b>Paris</b></p><script>steal()</script><img src="x" onerror="steal()">
    <a href="javascript:steal()">here</a> <a href=" https://brand.example/care" target="_blank">Care</a>
    <a href="data:text/html,steal">there</a> <a href=" VBScript:steal">or there</a>
    <a href="unsafe:javascript:steal()">or this</a> <a href=" \tjava\nscript:steal()">or that</a>`;
}

it('a text from outside keeps its markup and loses whatever could run', async () => {
  const page = TestBed.createComponent(DescriptionComponent);
  await page.whenStable();
  const shown = page.nativeElement as HTMLElement;

  expect(shown.querySelector('b')?.textContent).toBe('Paris');
  expect(shown.querySelector('a[target=_blank]')?.getAttribute('href')).toBe('https://brand.example/care');
  expect(shown.querySelector('script, [onerror], [href^=javascript]')).toBeNull();
  expect(shown.querySelectorAll('a[href]')).toHaveLength(1);
});

const shownOf = (html: string): string => {
  const trusted = TestBed.runInInjectionContext(() => new SafeHtmlPipe()).transform(html);
  return TestBed.inject(DomSanitizer).sanitize(SecurityContext.HTML, trusted)!;
};

it.each([
  [
    'after a block',
    '\n<p>Watch</p>\r\n\r\n<ul>\n  <li>Steel</li>\n</ul>\nStrap',
    '<p>Watch</p><ul><li>Steel</li></ul>Strap',
  ],
  ['after a <br>', 'Watch<br />\nStrap', 'Watch<br>Strap'],
])('a line break %s is no part of the text', (_, written, shown) => {
  expect(shownOf(written)).toBe(shown);
});

it.each(['Watch\n\nStrap', '<p>A <b>watch</b>\nA strap</p>', '<pre>A\n  <br>\n  B</pre>', '<p>A</p>&nbsp;<p>B</p>'])(
  '%j stays as it is',
  (text) => {
    expect(shownOf(text)).toBe(text);
  },
);

it('pictures and links without a scheme are those at https:', () => {
  const shown = shownOf(
    '<a href="//a.example">A</a><video src="//b.example" poster="//c.example"></video><img srcset="//d.example 1x, //e.example 2x">',
  );

  expect(shown.match(/\S+example/g)).toEqual(
    ['href="', 'src="', 'poster="', 'srcset="', ''].map(
      (before, index) => `${before}https://${'abcde'[index]}.example`,
    ),
  );
});

it.each([
  ['https://video.example/embed/1', 'https://video.example/embed/1'],
  ['\tjavascript:steal()', 'about:blank'],
])('a frame for %j shows %s', (address, framed) => {
  const trusted = TestBed.runInInjectionContext(() => new SafePipe()).transform(address);
  expect(TestBed.inject(DomSanitizer).sanitize(SecurityContext.RESOURCE_URL, trusted)).toBe(framed);
});

describe('The address of a picture', () => {
  let pipe: ImageSourcePipe;
  beforeEach(() => (pipe = TestBed.runInInjectionContext(() => new ImageSourcePipe())));

  it.each([
    ['assets/icon/upload.svg', '/assets/icon/upload.svg'],
    ['/assets/icon/upload.svg', '/assets/icon/upload.svg'],
    ['../../assets/imgs/x.png', '/assets/imgs/x.png'],
    ['http://localhost/my/assets/x.png', 'http://localhost/my/assets/x.png'],
    ['svg/close.svg', '/svg/close.svg'],
    [undefined, ''],
  ])('of %s is %s', (path, address) => {
    expect(pipe.transform(path)).toBe(address);
  });

  it('begins with the base that the host has set', () => {
    TestBed.inject(ImageSourceService).initAssetsUrl('http://localhost/shared');
    expect(pipe.transform('assets/a.png')).toBe('http://localhost/shared/assets/a.png');
  });
});
