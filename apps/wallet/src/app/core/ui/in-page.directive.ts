import { Directive, TemplateRef, ViewContainerRef, inject } from '@angular/core';

/**
 * Renders a part of a component next to the component's element instead of inside it. So the header and the content of a
 * look are children of the page's own element: on an iPhone, Ionic's page transition moves no others.
 */
@Directive({ selector: '[appInPage]' })
export class InPageDirective {
  constructor() {
    const besideComponent = inject(ViewContainerRef, { skipSelf: true });
    besideComponent.createEmbeddedView(inject<TemplateRef<unknown>>(TemplateRef));
  }
}
