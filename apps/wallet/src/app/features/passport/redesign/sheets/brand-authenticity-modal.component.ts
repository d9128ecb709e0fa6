import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { ColonPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import {
  authenticityFailures,
  authenticityLabels,
  verdictOn,
  type Authenticity,
  type AuthenticityMarks,
} from '@zerlinprivate/wallet-shared-components/display';
import { escapeHtml } from '@zerlinprivate/wallet-shared-components/frame';
import { Clipboard } from '../../../../core/native/clipboard';
import { CopyIconComponent } from '../../../../core/ui/kit/copy-icon.component';
import { IconComponent, type IconConfig } from '../../../../core/ui/kit/icon.component';
import { SheetComponent } from '../../../../core/ui/kit/sheet/sheet.component';
import { marksOf, type ProductIdentity } from '../../../certificates/product-summary/product-summary';

/** The background of the checks, as bright as their white text allows. */
const colors: Record<Authenticity, string> = {
  genuine: '#0070eb',
  notGenuine: '#e0143c',
  unknown: 'var(--color-new-muted)',
};

const explanations: Record<Authenticity, string> = {
  genuine: 'explanation',
  notGenuine: 'explanationBrandKo',
  unknown: 'explanationUnchecked',
};

const LIST_VALID_ICON: IconConfig = {
  name: 'icon-check',
  fontSize: 22,
  fontWeight: 900,
  width: '32px',
  height: '32px',
  backgroundColor: '#ffffff',
};
const LIST_INVALID_ICON: IconConfig = { ...LIST_VALID_ICON, name: 'icon-cancel' };
const LIST_UNCHECKED_ICON: IconConfig = { ...LIST_VALID_ICON, name: 'icon-moins' };

/** The checks of a certificate's authenticity, and what they mean. */
@Component({
  selector: 'app-brand-authenticity-modal',
  imports: [ColonPipe, CopyIconComponent, IconComponent, SheetComponent, TranslatePipe],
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
  readonly isContentAuthentic = input.required<boolean | undefined>();

  private readonly clipboard = inject(Clipboard);

  private readonly marks = computed(() =>
    marksOf({ identity: this.identity(), isContentAuthentic: this.isContentAuthentic() }),
  );
  protected readonly verdict = computed(() => verdictOn(this.marks()));
  protected readonly color = computed(() => colors[this.verdict()]);
  protected readonly explanation = computed(() => `ProductVerifiedDetails.${explanations[this.verdict()]}`);
  protected readonly headerIcon = computed((): IconConfig | undefined => {
    const verdict = this.verdict();
    if (verdict === 'unknown') return undefined;
    const url = `assets/imgs/icons/zerlin_${verdict === 'genuine' ? 'blue' : 'red'}_720.png`;
    return { image: { url, width: '72px', height: '72px' }, backgroundColor: 'transparent' };
  });
  protected readonly authenticityItems = computed(() => {
    const marks = this.marks();
    const labels = authenticityLabels(marks);
    const item = (check: keyof AuthenticityMarks, e2eTag: string) => {
      const [icon, answer] = answerOf(marks[check]);
      const label = marks[check] === false ? authenticityFailures[check] : labels[check];
      return { answer, label, icon: { ...icon, color: this.color() }, e2eTag };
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

/** The icon of a check, and the key of its name. */
function answerOf(holds?: boolean): [IconConfig, string] {
  if (holds === undefined) return [LIST_UNCHECKED_ICON, 'notChecked'];
  return holds ? [LIST_VALID_ICON, 'passed'] : [LIST_INVALID_ICON, 'failed'];
}
