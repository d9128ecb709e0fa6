import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { BrandTextComponent } from '../../common/brand-text.component';

const collapsedAbove = 100;
/** In characters, markup counted: more than a collapsed description has room for. Laying out all of it takes long. */
const beginning = 5000;

/** The brand's description of a product, as HTML. A long one starts collapsed. */
@Component({
  selector: 'lib-description',
  imports: [BrandTextComponent, TranslatePipe],
  host: { '(click)': 'onTap($event)' },
  template: `
    @if (text()) {
      <lib-brand-text [class.collapsed]="seeMore()" [text]="shown()" (openLink)="openLink.emit($event)" />
      @if (seeMore() || isLong()) {
        <!-- Its click reaches the host, like any other. -->
        <button type="button" [attr.aria-expanded]="!seeMore()">
          <svg viewBox="0 0 24 24" aria-hidden="true">
            <path d="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12z" />
            <circle cx="12" cy="12" r="2.8" />
          </svg>
          {{ (seeMore() ? 'BrandPage.seeMore' : 'CertificateInfos.view.seeLess') | translate }}
        </button>
      }
    }
  `,
  styleUrl: './description.component.scss',
})
export class DescriptionComponent {
  /** HTML, or a translation key. */
  readonly text = input.required<string>();
  readonly openLink = output<string>();

  protected readonly isLong = computed(() => this.text().length > collapsedAbove);
  protected readonly seeMore = linkedSignal<string, boolean>({
    source: this.text,
    computation: (_, previous) => this.isLong() || !!previous?.value,
  });

  protected readonly shown = computed(() => (this.seeMore() ? this.text().slice(0, beginning) : this.text()));

  protected onTap({ target }: Event): void {
    if (!(target as Element).closest('[href]')) this.seeMore.update((collapsed) => !collapsed);
  }
}
