import { Pipe, SecurityContext, inject, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeHtml, type SafeValue } from '@angular/platform-browser';
import { ImageSourceService, InterceptorAbstractService } from './image-source';

/** A text with markup, cleaned of whatever could run or lead to a script. */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(value: string | null | undefined): SafeHtml {
    return this.sanitizer.bypassSecurityTrustHtml(this.sanitizer.sanitize(SecurityContext.HTML, value ?? '') ?? '');
  }
}

/** Vouches for a value from a source that is trusted. Without a type it is the address of a frame. */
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
        return this.sanitizer.bypassSecurityTrustUrl(value);
      default:
        return this.sanitizer.bypassSecurityTrustResourceUrl(value);
    }
  }
}

/** The address from which to load a picture from outside. */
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
