import { Component, computed, input, output } from '@angular/core';
import { brandLinkType, provesOwnership } from '../../display/brand-link-types';
import { lineOf, type ExternalContent } from '../../display/entries';
import { isScriptAddress } from '../../pipes/script-address';

/** The certificate's links, a row each. */
@Component({
  selector: 'lib-link-list',
  template: `
    @for (row of rows(); track $index) {
      <button type="button" [class.faded]="row.isFaded" (click)="openLink.emit(row.link)">
        {{ row.title }}
        <svg viewBox="0 0 24 24" aria-hidden="true"><path d="m10 7 5 5-5 5" /></svg>
      </button>
    }
  `,
  styleUrl: './link-list.component.scss',
})
export class LinkListComponent {
  readonly links = input.required<ExternalContent[]>();
  readonly isOwner = input.required<boolean>();
  readonly openLink = output<ExternalContent>();

  protected readonly rows = computed(() =>
    this.links()
      .filter(({ type, url }) => brandLinkType(type).legacy !== 'menu' && !isScriptAddress(url))
      .map((link) => ({
        link,
        title: link.title || lineOf(link.url),
        isFaded: !this.isOwner() && provesOwnership(link.type),
      }))
      .filter(({ title }) => title),
  );
}
