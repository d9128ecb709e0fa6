import { Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { SafeHtmlPipe } from '../pipes/pipes';
import { AuthorDoubt } from './author-doubt';
import { translated } from './translated';

/** HTML that a brand wrote, sanitised. A tap on a link is reported, never followed. A forger's long text is cut. */
@Component({
  selector: 'lib-brand-text',
  imports: [SafeHtmlPipe],
  host: { '(click)': 'onTap($event)' },
  template: `<div [innerHTML]="html() | safeHtml: mostLetters()"></div>`,
  styleUrl: './brand-text.component.scss',
})
export class BrandTextComponent {
  /** HTML, or a translation key. */
  readonly text = input.required<string>();
  readonly openLink = output<string>();

  private readonly doubt = inject(AuthorDoubt, { optional: true });
  private readonly translate = inject(TranslateService);
  private readonly language = toSignal(this.translate.onLangChange);

  protected readonly html = computed(() => {
    this.language();
    return translated(this.translate, this.text());
  });
  /** The limit for a forger's text: 30,000 letters without spaces would freeze the page for ten seconds. */
  protected readonly mostLetters = computed(() => (this.doubt?.()?.verdict === 'notGenuine' ? 5000 : undefined));

  protected onTap(event: Event): void {
    const link = (event.target as Element).closest<HTMLAnchorElement>('[href]');
    if (!link) return;
    event.preventDefault();
    // As written: resolved here, an address without a scheme would be one of the app's own pages.
    const address = link.getAttribute('href')!.trim();
    if (address && !address.startsWith('#')) this.openLink.emit(address);
  }
}
