/** A JSON document of an issuer. Its imprint is computed under the schema that it names. */
export interface IssuerDocument {
  $schema?: string;
  [member: string]: unknown;
}

/** One language of a document: its members replace those of the same name. */
export interface Translation {
  language?: string | null;
  [member: string]: unknown;
}

/** The document that describes a certificate, a protocol event or a message. */
export interface ContentDocument extends IssuerDocument {
  language?: string;
  i18n?: Translation[] | null;
  medias?: OrderedEntry[];
  externalContents?: OrderedEntry[];
  /** Each parent is given by a link or an access token. */
  parentCertificates?: { type: string; zerlinLink: string }[];
}

export interface OrderedEntry {
  order?: number;
  [member: string]: unknown;
}

/** The document in which a brand presents itself. */
export interface IdentityDocument extends IssuerDocument {
  name?: string;
  description?: string;
  companyName?: string;
  socialmedia?: { type: string; value: string }[];
  pictures?: { type: string; url: string }[];
  externalContents?: { title?: string; url: string; type: string }[];
  providers?: { type: string; url?: string; address?: string }[];
  /** The issuer's JSON-RPC server: contents, events, messages. */
  rpcEndpoint?: string;
  i18n?: Translation[] | null;
}
