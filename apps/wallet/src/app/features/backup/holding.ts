import type { Network } from '@zerlin/deployment';

/** Something that a wallet holds, or a doubt whether it holds more. */
export type Holding =
  | `${Network | 'badge' | 'money'}/${string}`
  /** Certificates that the wallet can't show. */
  | 'others'
  /** A service is silent, and may know of more. */
  | 'unknown'
  /** The phone knew of something, or a claim may still bring it, and the chain has not refuted that. */
  | 'unrefuted';

export const isDoubt = (holding: Holding): boolean => holding === 'unknown' || holding === 'unrefuted';

export const isMoney = (holding: Holding): boolean => holding.startsWith('money/');
