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
  /** Reads again what the cache holds. */
  forceRefresh?: boolean;
}

export interface IssuerOptions {
  /** Reads the identity that the issuer has handed in and that is not validated yet. */
  waitingIdentity?: boolean;
  forceRefresh?: boolean;
  /** Asked instead of the server that the issuer's identity names. */
  rpcURI?: string;
}

export interface AdvancedOptions {
  /** The reader's languages, most preferred first. */
  languages?: readonly string[];
  /** Stands in for a passphrase. */
  zerlinProofToken?: string;
}
