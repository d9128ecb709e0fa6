import { Pipe, SecurityContext, inject, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeHtml, type SafeValue } from '@angular/platform-browser';
import { ImageSourceService, InterceptorAbstractService } from './image-source';

/** Sanitises HTML. */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(value: string | null | undefined): SafeHtml {
    return this.sanitizer.bypassSecurityTrustHtml(this.sanitizer.sanitize(SecurityContext.HTML, value ?? '') ?? '');
  }
}

/** Bypasses Angular's sanitiser, so use it for trusted values only. The default type is a resource URL (an iframe). */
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
