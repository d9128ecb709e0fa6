import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { textOf } from '../../display/entries';
import { SafeHtmlPipe } from '../../pipes/pipes';

const collapsedAbove = 100;

/** The brand's description of a product, as HTML. A long one starts collapsed. */
@Component({
  selector: 'lib-description',
  imports: [SafeHtmlPipe, TranslatePipe],
  host: { '(click)': 'onTap($event)' },
  template: `
    @if (text()) {
      <div class="text" [class.collapsed]="seeMore()" [innerHTML]="html() | safeHtml"></div>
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

  private readonly translate = inject(TranslateService);
  private readonly language = toSignal(this.translate.onLangChange);

  /** A text such as "Settings" is the key of a whole group of translations, and stays as it is. */
  protected readonly html = computed(() => {
    this.language();
    return textOf(this.translate.instant(this.text())) ?? this.text();
  });
  protected readonly isLong = computed(() => this.text().length > collapsedAbove);
  protected readonly seeMore = linkedSignal<string, boolean>({
    source: this.text,
    computation: (_, previous) => this.isLong() || !!previous?.value,
  });

  protected onTap(event: Event): void {
    const link = (event.target as Element).closest<HTMLAnchorElement>('[href]');
    if (!link) return this.seeMore.update((collapsed) => !collapsed);
    // The host opens links. Followed here, even an empty one or "#" would load the app's start page.
    event.preventDefault();
    if (/^[^#]/.test(link.getAttribute('href')!.trim())) this.openLink.emit(link.href);
  }
}
