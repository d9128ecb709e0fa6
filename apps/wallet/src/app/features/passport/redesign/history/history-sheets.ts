import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../../../core/helpers/single-flight';
import { isMissingPart } from '../../../../core/reporting/missing-part';
import { Dialogs } from '../../../../core/ui/dialogs';
import { sheetIcon, sheetPicture } from '../../../../core/ui/kit/sheet/sheet-icon';
import { titleCase } from '../rows/title-case';
import { ShownProduct } from '../shown-product';

const cssClass = 'modal--bottom';

const loadSheet = () => import('./history-modal.component');

/** Opens the history of the shown product, then the details of the tapped event. Call it where `inject` works. */
export function historySheets(): () => Promise<void> {
  const dialogs = inject(Dialogs);
  const loader = inject(LoaderService);
  const shown = inject(ShownProduct);
  const toaster = inject(ToasterService);
  const translate = inject(TranslateService);

  return singleFlight(async () => {
    loadSheet().catch(() => undefined); // on its way while the history is read
    const historyItems = await loader
      .untilBack(() => shown.readHistory())
      .catch((error: unknown) => {
        if (isMissingPart(error)) throw error;
        console.warn('The history was not read', error);
        toaster.toastMessage('Generic.checkConnection');
        return undefined;
      });
    if (!historyItems) return;

    const { HistoryModalComponent } = await loader.load(loadSheet);
    const header = { title: translate.instant('ProductDetails.history') as string, icon: sheetIcon('icon-history') };
    const row = await dialogs.modal(HistoryModalComponent, {
      cssClass,
      inputs: { header, historyItems, answers: shown.eventAnswers },
    });
    if (!row?.event) return;

    const { HistoryDetailsModalComponent } = await loader.load(() => import('./history-details-modal.component'));
    const url = row.icon?.image?.url;
    const { warning } = row;
    await dialogs.modal(HistoryDetailsModalComponent, {
      cssClass,
      doubt: () =>
        warning && {
          verdict: warning === 'notAuthentic' ? 'notGenuine' : 'unknown',
          text: `CertificateEvents.${warning}`,
        },
      inputs: {
        header: {
          title: titleCase([row.title, row.highlightText].filter(Boolean).join(' ')),
          icon: url ? sheetPicture(url, 'transparent') : undefined,
        },
        zerlinEvent: row.event,
        answers: shown.eventAnswers,
      },
    });
  });
}
