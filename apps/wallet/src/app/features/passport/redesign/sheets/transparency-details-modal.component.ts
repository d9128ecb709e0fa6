import { Component, computed, inject, input } from '@angular/core';
import {
  BrandTextComponent,
  PictureComponent,
  PlayerComponent,
} from '@zerlinprivate/wallet-shared-components/passport';
import { WhatPlatformService } from '../../../../core/platform/what-platform.service';
import type { IconConfig } from '../../../../core/ui/kit/icon.component';
import { ListItemComponent, type ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import { SheetComponent } from '../../../../core/ui/kit/sheet/sheet.component';
import type { TransparencyItem } from '../../../certificates/product-summary/product-summary';
import { titleCase } from '../rows/title-case';

/** One statement about how a product was made: a page that the brand wrote, or a text with media and links. */
@Component({
  selector: 'app-transparency-details-modal',
  imports: [BrandTextComponent, ListItemComponent, PictureComponent, PlayerComponent, SheetComponent],
  templateUrl: './transparency-details-modal.component.html',
  styleUrl: './transparency-details-modal.component.scss',
  host: { '[class.web]': 'isWeb' },
})
export class TransparencyDetailsModalComponent {
  readonly transparencyItem = input.required<TransparencyItem>();
  /** The address of a picture above the title. */
  readonly picture = input<string>();
  readonly links = input<ListItemConfig[]>([]);
  readonly openBrowser = input.required<(url: string) => unknown>();

  protected readonly titleCase = titleCase;
  protected readonly isWeb = inject(WhatPlatformService).isPWA();
  protected readonly icon = computed((): IconConfig | undefined => {
    const url = this.picture();
    if (!url) return undefined;
    return { image: { url, width: '100%', height: '100%' }, backgroundColor: 'transparent', borderRadius: '16px' };
  });
  /** The picture of the type "icon" stands in the header already. */
  protected readonly medias = computed(() => {
    const item = this.transparencyItem();
    const medias = item.transparencyType === 'v2' ? (item.medias ?? []) : [];
    return medias.filter(
      ({ mediaType, type }) => mediaType === 'youtube' || (mediaType === 'picture' && type !== 'icon'),
    );
  });
}
