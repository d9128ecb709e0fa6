import type { Network } from '@zerlin/deployment';

/** Begins the links of the app's own scheme. */
export const nativePrefix = 'com.zerlin.wallet://';

/** What a link to a certificate says. */
export interface DeepLinkObject {
  /** What the link asks for: "requestOwnership", "proof", … */
  method: string;
  certificateId: number | string;
  passphrase?: string;
  network?: Network;
  /** The text that it was read from. Only set while the link is being resolved. */
  deeplink?: string;
}

/** A certificate for the caller to show, the link itself if it opened a page, or false for a WalletConnect link. */
export type LinkResult = DeepLinkObject | string | false;

/** Tests only for presence: an id that is NaN and an empty passphrase pass. */
export function isLinkValid({ method, certificateId, passphrase }: Partial<DeepLinkObject>): boolean {
  return [method, certificateId, passphrase].every((member) => member != null);
}
