import type { SendResult, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isOwnerOnChain } from '@zerlin/zerlinjs/owner';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { throwUnlessDone } from './throw-unless-done';

/** The transfers under way, by certificate and receiver. */
const running = new Map<string, Promise<SendResult>>();

/**
 * Sends a transfer, and resolves once the chain has confirmed it, with undefined if its receipt got lost. An
 * `UnconfirmedError` means that it may still go through: another try then waits for it again, and sends no second one.
 */
export async function confirmTransfer(
  wallet: ZerlinWallet,
  certificateId: ZerlinTokenId,
  receiver: string,
  send: () => Promise<SendResult>,
): Promise<SendResult | undefined> {
  const key = [wallet.configuration.networkName, certificateId, receiver].join();
  const transfer = running.get(key) ?? send().finally(() => running.delete(key));
  running.set(key, transfer);
  try {
    return await untilConfirmed(transfer);
  } catch (error) {
    await throwUnlessDone(error, () => isOwnerOnChain(wallet, certificateId, receiver));
    return undefined;
  }
}
