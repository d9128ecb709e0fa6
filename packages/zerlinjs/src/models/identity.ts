import type { IdentityDocument } from './documents.ts';

export interface IdentitySummary {
  /** Absent when the identity can't be read. */
  data?: IdentityDocument;
  /** The document has the imprint that the chain holds for this address. */
  isAuthentic: boolean;
  /** The document could not be read or checked now: `isAuthentic` is false, and no verdict. */
  isUnchecked?: boolean;
  /** The protocol has approved the address. */
  isApproved: boolean;
  /** The chain could not be asked, and never was: `isApproved` is false, and no verdict. */
  isApprovalUnchecked?: boolean;
  imprint?: string;
  /** As passed by the caller, letter case included. */
  address: string;
}

/** An issuer as certificates, events and messages name it. */
export interface IssuerSummary {
  identity: IdentitySummary;
  isIdentityAuthentic: boolean;
  isIdentityVerified: boolean;
  imprint?: string;
}
