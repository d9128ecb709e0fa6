import { Component, computed, input, output } from '@angular/core';
import type { ExternalContent } from '../../display';
import { isScriptAddress } from '../../pipes/script-address';

/** Hosts offer these in their action menu. */
const specialExternalContentType: readonly unknown[] = ['resellLink', 'repairLink', 'lostLink'];
const forOwnerOnly: readonly unknown[] = ['proofLinkAction', 'zerlinAccessTokenAuthLink'];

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
      .filter(({ type, url }) => !specialExternalContentType.includes(type) && !isScriptAddress(url))
      .map((link) => ({
        link,
        title: link.title || link.url,
        isFaded: !this.isOwner() && forOwnerOnly.includes(link.type),
      }))
      .filter(({ title }) => title),
  );
}
