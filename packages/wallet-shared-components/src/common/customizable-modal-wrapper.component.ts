import { Component, ElementRef, booleanAttribute, inject, input, linkedSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StyleService } from '../services/style.service';
import { AuthorDoubt } from './author-doubt';
import { AuthorDoubtComponent } from './author-doubt.component';
import { setCustomProperties } from './custom-properties';

/**
 * The frame of a modal. It exposes the modal colours of the style configuration to its content as CSS custom properties,
 * and says above the content if its author is not known to be genuine.
 */
@Component({
  selector: 'lib-customizable-modal-wrapper',
  imports: [AuthorDoubtComponent],
  template: `
    @if (hasDoubt()) {
      <lib-author-doubt />
    }
    <div><ng-content /></div>
  `,
  styles: `
    div {
      display: contents;
      background: inherit;
    }

    /* Only the content scrolls. */
    :host(.has-doubt) {
      display: flex;
      flex-direction: column;
      overflow: hidden;

      lib-author-doubt {
        padding: 12px 12px 0;
      }

      > div {
        display: block;
        min-height: 0;
        overflow-y: auto;
      }
    }
  `,
  host: { '[class.has-doubt]': 'hasDoubt()' },
})
export class CustomizableModalWrapperComponent {
  /** The modal has no words but the wallet's own. */
  readonly ownWords = input(false, { transform: booleanAttribute });

  private readonly doubt = inject(AuthorDoubt, { optional: true });
  private readonly isPartOfAnother = !!inject(CustomizableModalWrapperComponent, { optional: true, skipSelf: true });
  /** Stays true once the doubt is gone, so that the content keeps its place while it is read. */
  protected readonly hasDoubt = linkedSignal<boolean, boolean>({
    source: () => !this.ownWords() && !this.isPartOfAnother && !!this.doubt?.(),
    computation: (isInDoubt, previous) => isInDoubt || !!previous?.value,
  });

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    inject(StyleService)
      .customStyle.pipe(takeUntilDestroyed())
      .subscribe(({ fontFamily, modal }) =>
        setCustomProperties(nativeElement, {
          '--modal-font-family': fontFamily,
          '--modal-bg-color': modal?.bgColor,
          '--modal-border-color': modal?.borderColor,
          '--modal-text-color': modal?.textColor,
          '--modal-title-color': modal?.titleColor,
        }),
      );
  }
}
