import { Injectable, inject } from '@angular/core';
import { historySheets } from '../history/history-sheets';
import { ShownProduct } from '../shown-product';

/** Opens the sheets that tell more about the shown certificate or badge. Each call resolves when its sheet is closed. */
@Injectable()
export class PassportSheets {
  protected readonly shown = inject(ShownProduct);

  readonly openBrandAuthenticityModal = async (): Promise<void> => undefined;

  /** Does nothing for a product without issuer. */
  readonly openBrandModal = async (): Promise<void> => undefined;

  readonly openTransparencyModal = async (): Promise<void> => undefined;

  readonly openHistoryModal = historySheets();
}
