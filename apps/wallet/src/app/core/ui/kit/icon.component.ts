import { Component, ViewEncapsulation, computed, input } from '@angular/core';
import { FadeInDirective } from '@zerlinprivate/wallet-shared-components/brand';
import { layerCounts, type IconClass } from '@zerlinprivate/zerlin-icons';

/** Lengths, colours and the border are CSS texts. Whatever is missing has a default. */
export interface IconConfig {
  /** A class of the icon font, alone or among others. */
  name?: IconClass | `${IconClass} ${string}` | `${string} ${IconClass}`;
  /** In pixels. */
  fontSize?: number;
  color?: string;
  fontWeight?: string | number;
  /** Grey if there is none: "transparent" shows the bare icon. */
  backgroundColor?: string | null;
  borderRadius?: string;
  width?: string;
  height?: string;
  border?: string;
  /** A picture, which lets the box fill the element around it. */
  image?: { url?: string; width?: string; height?: string; borderRadius?: string };
}

/**
 * An icon of the icon font, or a picture, in a box. Screen readers skip it: where it stands alone, give it
 * `role="img"` and an `aria-label`.
 */
@Component({
  selector: 'app-icon',
  imports: [FadeInDirective],
  template: `
    @if (icon().name; as name) {
      <span class="glyph" [class.plain]="name === 'icon-certificate-zerlin'">
        <span
          aria-hidden="true"
          [class]="name"
          [style.font-size.px]="icon().fontSize"
          [style.color]="icon().color"
          [style.font-weight]="icon().fontWeight"
        >
          @for (layer of layers(); track layer) {
            <span [class]="layer"></span>
          }
        </span>
      </span>
    }
    @if (icon().image; as image) {
      @if (image.url) {
        <img
          alt=""
          [libFadeIn]="image.url"
          [style.width]="image.width"
          [style.height]="image.height"
          [style.border-radius]="image.borderRadius"
        />
      }
    }
  `,
  styleUrl: './icon.component.scss',
  encapsulation: ViewEncapsulation.None, // the icon font's classes hold for the whole page
  host: {
    '[class.with-image]': 'icon().image?.url',
    '[style.background-color]': 'icon().backgroundColor || "var(--color-new-grey)"',
    '[style.border]': 'icon().border',
    '[style.border-radius]': 'icon().borderRadius',
    '[style.height]': 'icon().height',
    '[style.width]': 'icon().width',
  },
})
export class IconComponent {
  /** Pass a new record to change the icon. */
  readonly icon = input.required<IconConfig>();

  protected readonly layers = computed(() => {
    const count = Math.max(0, ...(this.icon().name ?? '').split(' ').map((name) => layerCounts[name] ?? 0));
    return Array.from({ length: count }, (_, index) => `path${index + 1}`);
  });
}
