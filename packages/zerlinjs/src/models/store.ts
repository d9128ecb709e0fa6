/** The host app's storage for the SDK's cache. Keys are strings, values are JSON. */
export interface Store {
  hasItem(key: string): Promise<boolean>;
  getStoreItem(key: string): Promise<unknown>;
  setStoreItem(key: string, value: unknown): Promise<unknown>;
}

export const StoreNamespace = {
  identity: 'identity/current',
  identityWaiting: 'identity/waiting',
  identityApproval: 'identity/approval',
  certificateContent: 'certificate/content',
  certificateIssuer: 'certificate/issuer',
  certificateIds: 'certificates/ids',
  messages: 'messages',
  /** Documents that were too large, by what they were asked for. */
  tooLarge: 'too-large',
  events: 'events',
  imprints: 'imprints',
  /** Trusted JSON schemas, by address. */
  schema: 'schema',
} as const;
