import { Directive, output } from '@angular/core';
import { parseUrl } from '../../../core/helpers/parse-url';

/** Emits the address of a tapped link in a brand's markup, instead of leaving the app for it. */
@Directive({ selector: '[appLinkClick]', host: { '(click)': 'onClick($event)' } })
export class LinkClickDirective {
  readonly appLinkClick = output<string>();

  protected onClick(event: Event): void {
    const link = (event.target as Element).closest('a[href]');
    if (!link) return;
    event.preventDefault();
    const url = link.getAttribute('href')!;
    if (parseUrl(url)) this.appLinkClick.emit(url); // a relative address would be one of the app's own pages
  }
}
