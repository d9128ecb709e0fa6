import type { CertificateCreationData } from '../../../../models/certificate.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { drawFreeId } from '../../../libs/draw-free-id.ts';
import type { Services } from '../../service.ts';

/** Five years of 365 days. */
const recoveryPeriod = 157_680_000;

export interface PreparedCertificate extends CertificateCreationData {
  certificateId: ZerlinTokenId;
  passphrase: string;
  tokenRecoveryTimestamp: number;
  sameRequestOwnershipPassphrase: boolean;
  /** The address of the key derived from the passphrase. */
  encryptedInitialKey: string;
}

/** Fills in the defaults of a new certificate and computes its imprint. */
export async function prepareHydrateToken(
  services: Services<'certificateUtils' | 'configuration' | 'utils'>,
  certificate: CertificateCreationData,
): Promise<PreparedCertificate> {
  const { certificateUtils, configuration, utils } = services;
  const { certificateId, content, hash } = certificate;
  if (certificateId && !(await certificateUtils.canCreateCertificateWithCertificateId(certificateId))) {
    throw notAvailable(certificateId);
  }
  if (hash && content) console.warn('you should choose between hash and certificate');
  if (!hash && !content) console.warn('you should pass at least on parameter');

  const passphrase = certificate.passphrase || utils.createPassphrase();
  return {
    uri: certificate.uri,
    content,
    certificateId: certificateId || (await getAvailableCertificateId(services)),
    passphrase,
    encryptedInitialKey: configuration.walletFactory().fromPassPhrase(passphrase).address,
    tokenRecoveryTimestamp: certificate.tokenRecoveryTimestamp || Math.round(Date.now() / 1000) + recoveryPeriod,
    sameRequestOwnershipPassphrase: certificate.sameRequestOwnershipPassphrase ?? true,
    hash: content ? await utils.calculateImprint(content) : hash,
  };
}

export const getAvailableCertificateId = ({
  certificateUtils,
  utils,
}: Services<'certificateUtils' | 'utils'>): Promise<number> =>
  drawFreeId(utils.createUID, certificateUtils.isCertificateIdFree);

export const notAvailable = (certificateId: ZerlinTokenId): Error =>
  new Error(`Certificate id (${certificateId}) is not available`);
