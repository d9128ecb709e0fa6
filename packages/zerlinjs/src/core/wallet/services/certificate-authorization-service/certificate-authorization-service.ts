import type { MessageSenders } from '../../../../models/certificate.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';

/** Reads and sets who may send messages to a certificate's owner. */
export class CertificateAuthorizationService extends Service<'contracts' | 'details' | 'ownChanges' | 'wallet'> {
  /** Whether the certificate's issuer may send messages to this wallet. */
  readonly getMessageSenders = async (parameters: {
    certificateId: ZerlinTokenId;
    query?: ConsolidatedCertificateRequest;
  }): Promise<MessageSenders> => {
    const { contracts, details, wallet } = this.services;
    const address = await details.getIssuerAddress(parameters.certificateId);
    const { isAuthorized } = contracts.whitelistContract.methods;
    return { [address]: await isAuthorized(parameters.certificateId, address, wallet.address).call() };
  };

  readonly setMessageAuthorizationFor = (
    certificateId: ZerlinTokenId,
    sender: string,
    isAuthorized: boolean,
  ): Promise<SendResult> => {
    const { contracts, ownChanges, wallet } = this.services;
    const { addBlacklistedAddress, isAuthorized: ask } = contracts.whitelistContract.methods;
    const transaction = addBlacklistedAddress(sender, certificateId, !isAuthorized);
    return ownChanges.send(transaction, ask(certificateId, sender, wallet.address), isAuthorized);
  };
}
