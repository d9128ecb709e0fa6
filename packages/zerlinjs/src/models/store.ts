/** Where a host keeps what the SDK has read. Keys are text, values are JSON. */
export interface Store {
  hasItem(key: string): Promise<boolean>;
  getStoreItem(key: string): Promise<unknown>;
  setStoreItem(key: string, value: unknown): Promise<unknown>;
}

export const StoreNamespace = {
  identity: 'identity/current',
  identityWaiting: 'identity/waiting',
  certificateContent: 'certificate/content',
  certificateIssuer: 'certificate/issuer',
  certificateIds: 'certificates/ids',
  messages: 'messages',
} as const;
