import { Pipe, SecurityContext, inject, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeHtml, type SafeValue } from '@angular/platform-browser';
import { ImageSourceService, InterceptorAbstractService } from './image-source';
import { lightHtml } from './light-html';
import { isScriptAddress, withScheme } from './script-address';

/** Sanitises HTML, and cuts it after so many letters if a limit is given. */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(value: string | null | undefined, mostLetters?: number): SafeHtml {
    const cleaned = this.sanitizer.sanitize(SecurityContext.HTML, lightHtml(value ?? '')) ?? '';
    const template = document.createElement('template'); // inert: it loads no pictures
    template.innerHTML = cleaned;
    mendAddresses(template.content);
    removeBreaksBetweenTags(template.content);
    if (mostLetters !== undefined) cutAfter(mostLetters, template.content);
    return this.sanitizer.bypassSecurityTrustHtml(template.innerHTML);
  }
}

/**
 * Angular's sanitiser puts "unsafe:" before a `javascript:` address, but also before any that begins with a blank, and
 * lets the other script schemes pass.
 */
function mendAddresses(content: DocumentFragment): void {
  for (const element of content.querySelectorAll('[href], [src], [poster], [srcset]')) {
    for (const name of ['href', 'src', 'poster', 'srcset']) {
      const address = element.getAttribute(name)?.replace(/^unsafe:\s*/, '');
      if (address === undefined) continue;
      const isEmbeddedPicture = name !== 'href' && address.startsWith('data:image/');
      if (isScriptAddress(address) && !isEmbeddedPicture) element.removeAttribute(name);
      else element.setAttribute(name, withScheme(address));
    }
  }
}

const blocks =
  'address, article, blockquote, br, center, dd, details, div, dl, dt, figcaption, figure, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, section, summary, table, td, th, ul';

/** Editors and shop systems write a line break after each block and `<br>`, which a brand's text would show. */
function removeBreaksBetweenTags(content: DocumentFragment): void {
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const before = text.previousSibling ?? text.parentNode;
    const isAfterTag = before instanceof Element ? before.matches(blocks) : before === content;
    if (isAfterTag && !text.parentElement?.closest('pre')) text.data = text.data.replace(/^[ \t\r\n]+/, '');
  }
}

/** Counts no markup: that of an editor, or an embedded picture, can be longer than the text. */
function cutAfter(mostLetters: number, content: DocumentFragment): void {
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  let left = mostLetters;
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    left -= text.length;
    if (left >= 0) continue;
    const rest = document.createRange();
    rest.setStart(text, text.length + left);
    rest.setEnd(content, content.childNodes.length);
    rest.deleteContents();
    text.appendData('…');
    return;
  }
}

/**
 * Bypasses Angular's sanitiser, so use it for trusted values only. The default type is a resource URL (an iframe).
 * A script address becomes a blank page.
 */
@Pipe({ name: 'safe' })
export class SafePipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);
  private readonly html = new SafeHtmlPipe();

  transform(value: string, type = ''): SafeValue {
    switch (type) {
      case 'html':
        return this.html.transform(value);
      case 'style':
        return this.sanitizer.bypassSecurityTrustStyle(value);
      case 'script':
        return this.sanitizer.bypassSecurityTrustScript(value);
      case 'url':
        return this.sanitizer.bypassSecurityTrustUrl(blankIfScript(value));
      default:
        return this.sanitizer.bypassSecurityTrustResourceUrl(blankIfScript(value));
    }
  }
}

const blankIfScript = (address: string): string => (isScriptAddress(address) ? 'about:blank' : address);

/** The URL of an external picture, through the host app's proxy if it has one. */
@Pipe({ name: 'imageProxy' })
export class ImageProxyPipe implements PipeTransform {
  private readonly interceptor = inject(InterceptorAbstractService);

  /** Templates may give further arguments, which mean nothing. */
  transform(url: string, ..._: unknown[]): Promise<string> {
    return this.interceptor.proxify(url);
  }
}

/** The address of a picture of this package. A web address stays as it is. */
@Pipe({ name: 'imageSrc' })
export class ImageSourcePipe implements PipeTransform {
  private readonly images = inject(ImageSourceService);

  transform(path: string | null | undefined): string {
    if (!path || path.startsWith('http')) return path ?? '';
    const base = this.images.imageSource;
    return `${base}${base.endsWith('/') ? '' : '/'}${path.slice(Math.max(path.indexOf('assets'), 0))}`;
  }
}
