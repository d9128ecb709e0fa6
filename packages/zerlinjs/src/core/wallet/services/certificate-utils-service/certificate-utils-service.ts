import type { DiagnosisRecord } from '../../../../models/diagnosis.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';

/** Access keys of this type claim the certificate. */
const requestKey = 1;

/** Whether a certificate can be claimed, whether an id is free. */
export class CertificateUtilsService extends Service<'configuration'> {
  /** Whether the passphrase claims the certificate: each does so once. */
  readonly isCertificateOwnershipRequestable = async (
    certificateId: ZerlinTokenId,
    passphrase?: string,
  ): Promise<DiagnosisRecord> => {
    const isTrue = Boolean(passphrase) && (await this.isRequestKey(certificateId, passphrase!));
    const message = isTrue ? 'certificate is requestable' : 'certificate is not requestable';
    return { isTrue, code: 'token.requestable', message };
  };

  private async isRequestKey(certificateId: ZerlinTokenId, passphrase: string): Promise<boolean> {
    const { contracts, address } = this.services.configuration.walletFactory().fromPassPhrase(passphrase);
    const { tokenHashedAccess } = contracts.smartAssetContract.methods;
    const registered = await tokenHashedAccess(certificateId, requestKey)
      .call()
      .catch(() => '');
    return registered === address;
  }
}
