/** Which parts of a certificate to read, and how. A query that names any part switches the others off. */
export interface ConsolidatedCertificateRequest {
  isRequestable?: boolean;
  content?: boolean | ContentOptions;
  issuer?: boolean | IssuerOptions;
  owner?: boolean;
  events?: boolean;
  zerlinEvents?: boolean;
  advanced?: AdvancedOptions;
  messageSenders?: boolean;
  recover?: boolean;
}

export interface ContentOptions {
  /** Bypasses the cache, and refreshes it if what was read is authentic. */
  forceRefresh?: boolean;
  /** Asks the chain whether the cached content is the latest, and reads it again only if it is not. */
  refreshIfChanged?: boolean;
}

export interface IssuerOptions {
  /** Reads the identity that the issuer has submitted and that is not validated yet. */
  waitingIdentity?: boolean;
  forceRefresh?: boolean;
  /** Overrides the RPC server that the issuer's identity names. */
  rpcURI?: string;
  /**
   * True doesn't wait for the chain to say whether the issuer is approved, if it has ever said so. With false, only a new
   * answer counts. By default the last one holds while the chain can't be asked.
   */
  lastApproval?: boolean;
}

export interface AdvancedOptions {
  /** The reader's languages, most preferred first. */
  languages?: readonly string[];
  /** An access token, used instead of a passphrase. */
  zerlinProofToken?: string;
}
