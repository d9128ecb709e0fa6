import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import type { Events } from '@zerlinprivate/wallet-shared-components/frame';
import { Observable, filter } from 'rxjs';
import { isAboutCertificate, type ContractEventLog } from '../indexing/indexing-records';

interface GivenCertificate {
  network: Network;
  certificateId: ZerlinTokenId;
}

/** Emits when a certificate has left the wallet. */
export const transfersOut = (events: Events, certificate?: GivenCertificate): Observable<ContractEventLog> =>
  new Observable<ContractEventLog>((subscriber) => events.subscribe('TransferFrom', subscriber)).pipe(
    filter((transfer) => isAboutCertificate(transfer, certificate)),
  );

/** For a transfer that the chain has just confirmed: the indexing API may not know it yet. Its passport then closes. */
export const announceTransferOut = (events: Events, { network, certificateId }: GivenCertificate): void =>
  events.publish('TransferFrom', { network, returnValues: { _tokenId: certificateId } });
