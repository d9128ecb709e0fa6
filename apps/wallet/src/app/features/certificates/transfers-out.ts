import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import type { Events } from '@zerlinprivate/wallet-shared-components/frame';
import { Observable, filter } from 'rxjs';
import { isAboutCertificate, type ContractEventLog } from './indexing-records';

/** Emits when a certificate has left the wallet. */
export const transfersOut = (
  events: Events,
  certificate?: { network: Network; certificateId: ZerlinTokenId },
): Observable<ContractEventLog> =>
  new Observable<ContractEventLog>((subscriber) => events.subscribe('TransferFrom', subscriber)).pipe(
    filter((transfer) => isAboutCertificate(transfer, certificate)),
  );
