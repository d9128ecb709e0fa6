import { Directive, TemplateRef, ViewContainerRef, inject } from '@angular/core';
import { environment } from '../../../environments/environment';

/** Shows its element only in the maker's own edition. */
@Directive({ selector: '[appIfNotWhitelabel]' })
export class IfNotWhitelabelDirective {
  constructor() {
    const template = inject<TemplateRef<unknown>>(TemplateRef);
    if (environment.name === 'zerlin') inject(ViewContainerRef).createEmbeddedView(template);
  }
}
