import type { CertificateCreationData } from '../../../../models/certificate.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import type { Services } from '../../service.ts';

/** Five years of 365 days. */
const recoveryPeriod = 157_680_000;

/** So many taken ids in a row mean that the lookup answers anything. */
const maximumDraws = 50;

export interface PreparedCertificate extends CertificateCreationData {
  certificateId: ZerlinTokenId;
  passphrase: string;
  tokenRecoveryTimestamp: number;
  sameRequestOwnershipPassphrase: boolean;
  /** The address that the passphrase stands for. */
  encryptedInitialKey: string;
}

/** Completes what an issuer says of a new certificate. */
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

export async function getAvailableCertificateId({
  certificateUtils,
  utils,
}: Services<'certificateUtils' | 'utils'>): Promise<number> {
  for (let draw = 0; draw < maximumDraws; draw++) {
    const id = utils.createUID();
    if (await certificateUtils.isCertificateIdFree(id)) return id;
  }
  throw new Error('No free certificate id was found');
}

export const notAvailable = (certificateId: ZerlinTokenId): Error =>
  new Error(`Certificate id (${certificateId}) is not available`);
