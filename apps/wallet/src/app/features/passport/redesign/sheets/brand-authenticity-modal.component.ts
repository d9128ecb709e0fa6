import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { authenticityLabels, verdictOn, type AuthenticityMarks } from '@zerlinprivate/wallet-shared-components/display';
import { escapeHtml } from '@zerlinprivate/wallet-shared-components/frame';
import { Clipboard } from '../../../../core/native/clipboard';
import { CopyIconComponent } from '../../../../core/ui/kit/copy-icon.component';
import { IconComponent, type IconConfig } from '../../../../core/ui/kit/icon.component';
import { SheetComponent } from '../../../../core/ui/kit/sheet/sheet.component';
import type { ProductIdentity } from '../../../certificates/product-summary/product-summary';

/** As bright as the white texts on them allow. */
const LIST_VALID_ICON_COLOR = '#0070eb';
const LIST_INVALID_ICON_COLOR = '#e0143c';

const LIST_VALID_ICON: IconConfig = {
  name: 'icon-check',
  fontSize: 22,
  fontWeight: 900,
  width: '32px',
  height: '32px',
  backgroundColor: '#ffffff',
};
const LIST_INVALID_ICON: IconConfig = { ...LIST_VALID_ICON, name: 'icon-cancel' };

/** The checks of a certificate's authenticity, and what they mean. */
@Component({
  selector: 'app-brand-authenticity-modal',
  imports: [CopyIconComponent, IconComponent, SheetComponent, TranslatePipe],
  templateUrl: './brand-authenticity-modal.component.html',
  styleUrl: './brand-authenticity-modal.component.scss',
})
export class BrandAuthenticityModalComponent {
  readonly certificateId = input.required<ZerlinTokenId>();
  /** A certificate without issuer is not certified. */
  readonly identity = input.required<Pick<
    ProductIdentity,
    'brandName' | 'isIdentityAuthentic' | 'isIdentityVerified'
  > | null>();
  readonly isContentAuthentic = input.required<boolean>();

  private readonly clipboard = inject(Clipboard);

  private readonly marks = computed((): AuthenticityMarks => {
    const identity = this.identity();
    return {
      isCertificateAuthentic: this.isContentAuthentic(),
      isBrandVerified: !!identity?.isIdentityVerified,
      isBrandAuthentic: !!identity?.isIdentityAuthentic,
    };
  });

  protected readonly areAllValid = computed(() => verdictOn(this.marks()) === 'genuine');
  protected readonly color = computed(() => (this.areAllValid() ? LIST_VALID_ICON_COLOR : LIST_INVALID_ICON_COLOR));
  protected readonly headerIcon = computed((): IconConfig => {
    const url = `assets/imgs/icons/zerlin_${this.areAllValid() ? 'blue' : 'red'}_720.png`;
    return { image: { url, width: '72px', height: '72px' }, backgroundColor: 'transparent' };
  });

  protected readonly authenticityItems = computed(() => {
    const marks = this.marks();
    const labels = authenticityLabels(marks);
    const item = (check: keyof AuthenticityMarks, e2eTag: string) => {
      const icon = marks[check] ? LIST_VALID_ICON : LIST_INVALID_ICON;
      return { holds: marks[check] === true, label: labels[check], icon: { ...icon, color: this.color() }, e2eTag };
    };
    const content = item('isCertificateAuthentic', 'certificate-authenticity');
    if (!this.identity()) return [content];
    return [
      content,
      item('isBrandVerified', 'identity-verification'),
      item('isBrandAuthentic', 'identity-authenticity'),
    ];
  });

  /** The explanation is HTML, and the name is the issuer's own text. */
  protected readonly explanationParams = computed(() => ({
    brandname: escapeHtml(this.identity()?.brandName ?? 'unknown'),
  }));

  protected async copyCertificateIdToClipboard(): Promise<void> {
    await this.clipboard.copy(String(this.certificateId())).catch(() => undefined); // the button beside it tells
  }
}
