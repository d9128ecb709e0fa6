import { Injectable, inject } from '@angular/core';
import { PassportService } from '../../passport.service';
import { ShownProduct } from '../shown-product';

/** Opens the sheets in which an owner proves the ownership of the certificate, or passes it on. */
@Injectable()
export class TransferSheets {
  protected readonly passport = inject(PassportService);
  protected readonly shown = inject(ShownProduct);

  readonly openTransferChoiceModal = async (): Promise<void> => undefined;

  readonly openTransferProofModal = async (_type: 'proof' | 'transfer'): Promise<void> => undefined;
}
