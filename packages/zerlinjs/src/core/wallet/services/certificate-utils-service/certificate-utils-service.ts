import type { WriteMethod } from '../../../../models/contracts.ts';
import type { DiagnosisRecord } from '../../../../models/diagnosis.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isUnset, isSameAddress } from '../../../libs/addresses.ts';
import { pause } from '../../../libs/promise/pause.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { Service } from '../../service.ts';
import { accessType } from '../certificate-service/claim-and-transfer.ts';

/** Milliseconds for one read of a certificate's claim key, and the pauses before the next attempts. */
const keyTimeout = 8000;
const pauses = [300, 1000];

/** Whether a certificate can be claimed, whether an id is free. */
export class CertificateUtilsService extends Service<'configuration' | 'contracts' | 'proxy' | 'utils' | 'wallet'> {
  /** Whether the passphrase can claim the certificate. It works for one claim only. Fails if the node can't be asked. */
  readonly isCertificateOwnershipRequestable = async (
    certificateId: ZerlinTokenId,
    passphrase?: string,
  ): Promise<DiagnosisRecord> => {
    const isTrue = Boolean(passphrase) && (await this.isRequestKey(certificateId, passphrase!));
    const message = isTrue ? 'certificate is requestable' : 'certificate is not requestable';
    return { isTrue, code: 'token.requestable', message };
  };

  /** Builds the claim transaction. It carries a signature by the passphrase's key, never the passphrase. */
  readonly customRequestTokenFactory = async (
    certificateId: ZerlinTokenId,
    passphrase: string,
  ): Promise<WriteMethod> => {
    const { configuration, contracts, utils, wallet } = this.services;
    const { privateKey } = configuration.walletFactory().fromPassPhrase(passphrase);
    const proof = await utils.signProofForRequestToken(certificateId, wallet.address, privateKey!);
    const { address } = configuration.zerlinConfiguration.brandDataHubReward;
    const { requestToken } = contracts.storeContract.methods;
    return requestToken(certificateId, proof.messageHash, false, address, proof.signature);
  };

  /** True when the owner lookup fails, as it does for an unused id. */
  readonly isCertificateIdFree = async (certificateId: ZerlinTokenId): Promise<boolean> =>
    this.services.proxy.ownerOf(String(certificateId)).then(
      () => false,
      () => true,
    );

  /** The id is free, or this wallet reserved it and its certificate has no content yet. */
  readonly canCreateCertificateWithCertificateId = async (certificateId: ZerlinTokenId): Promise<boolean> => {
    const { contracts, proxy, wallet } = this.services;
    try {
      const owner = await proxy.ownerOf(String(certificateId));
      const imprint = await contracts.smartAssetContract.methods.tokenImprint(certificateId).call();
      return isUnset(imprint) && isSameAddress(owner, wallet.address);
    } catch {
      return true;
    }
  };

  private async isRequestKey(certificateId: ZerlinTokenId, passphrase: string): Promise<boolean> {
    const { contracts, address } = this.services.configuration.walletFactory().fromPassPhrase(passphrase);
    const read = () =>
      withTimeout(
        keyTimeout,
        contracts.smartAssetContract.methods.tokenHashedAccess(certificateId, accessType.request).call(),
      );
    for (const milliseconds of pauses) {
      try {
        return (await read()) === address;
      } catch {
        await pause(milliseconds);
      }
    }
    return (await read()) === address;
  }
}
