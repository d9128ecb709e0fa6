import type { ZerlinTokenId } from './token-id.ts';

/** A link that carries a certificate and the passphrase that opens it. */
export interface CertificateLink {
  certificateId: ZerlinTokenId;
  passphrase: string;
  link: string;
}

export interface CertificateLinkParts {
  /** "requestOwnership", or the word before the certificate, such as "proof". */
  method: string;
  certificateId: number;
  passphrase?: string;
}
