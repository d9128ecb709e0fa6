import { Component, input } from '@angular/core';
import type { IconClass } from '@zerlinprivate/zerlin-icons';

export const NftStatusType = { SUCCESS: 'success', ERROR: 'error' } as const;
export type NftStatusType = (typeof NftStatusType)[keyof typeof NftStatusType];

export interface NftStatusItem {
  type: NftStatusType;
  icon: IconClass;
  /** Already translated, like the message. */
  label: string;
  message?: string;
}

/** A banner that tells how the user stands to a product. */
@Component({ selector: 'app-nft-status', template: `{{ item().label }} {{ item().message }}` })
export class NftStatusComponent {
  readonly item = input.required<NftStatusItem>();
}
