import { Pipe, SecurityContext, inject, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeHtml, type SafeValue } from '@angular/platform-browser';
import { ImageSourceService, InterceptorAbstractService } from './image-source';
import { lightHtml } from './light-html';
import { isScriptAddress } from './script-address';

/** Sanitises HTML. */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(value: string | null | undefined): SafeHtml {
    const cleaned = this.sanitizer.sanitize(SecurityContext.HTML, lightHtml(value ?? '')) ?? '';
    return this.sanitizer.bypassSecurityTrustHtml(withoutScriptAddresses(cleaned));
  }
}

/**
 * Angular's sanitiser puts "unsafe:" before a `javascript:` address, but also before any that begins with a blank, and
 * lets the other script schemes pass.
 */
function withoutScriptAddresses(html: string): string {
  const template = document.createElement('template'); // inert: it loads no pictures
  template.innerHTML = html;
  for (const element of template.content.querySelectorAll('[href], [src]')) {
    for (const name of ['href', 'src']) {
      const address = element.getAttribute(name)?.replace(/^unsafe:\s*/, '');
      if (address === undefined) continue;
      if (isScriptAddress(address) && !isEmbeddedPicture(element, address)) element.removeAttribute(name);
      else element.setAttribute(name, address);
    }
  }
  return template.innerHTML;
}

const isEmbeddedPicture = (element: Element, address: string): boolean =>
  element.localName === 'img' && address.startsWith('data:image/');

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

  transform(url: string): Promise<string> {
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
