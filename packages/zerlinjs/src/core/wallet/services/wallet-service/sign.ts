/*
 * Turns text into a signature together with the hash of what was signed. With a private key the
 * data is first tried as an unsigned transaction, which needs the configured chain id, and
 * otherwise signed as a message. Without one, a custom signer's result is returned unchanged,
 * while the bare signature of the extension or the node is wrapped with the data and its hash.
 */
import { hashMessage, isHex, toHex, type Hex } from 'viem';
import { signMessage } from 'viem/accounts';
import type { Signature } from '../../../../models/signature.ts';
import { injectedProvider } from '../../../libs/injected-provider.ts';
import { signable } from '../../../libs/signed-message.ts';
import type { Services } from '../../service.ts';
import { readUnsigned, signLegacy } from './legacy-transaction.ts';

/** Signs a message or an encoded transaction with `privateKey`; else uses the custom signer, extension or node. */
export async function sign(
  { wallet, configuration, chain }: Services<'wallet' | 'configuration' | 'chain'>,
  data: string,
  privateKey?: string,
): Promise<Signature> {
  if (privateKey) {
    const transaction = readUnsigned(data);
    if (transaction) return signLegacy(transaction, privateKey, configuration.zerlinConfiguration.chainId);
    const signature = await signMessage({ message: signable(data), privateKey: privateKey as Hex });
    return { message: data, signature, messageHash: hashMessage(signable(data)) };
  }
  if (wallet.userCustomSign) return wallet.userCustomSign(data);

  const toSignature = (signature: string) => ({
    message: data,
    signature,
    messageHash: hashMessage(signable(data)),
  });
  if (wallet.metamask) {
    const signature = await injectedProvider().request({ method: 'personal_sign', params: [data, wallet.address] });
    return toSignature(signature as string);
  }
  if (wallet.isRemoteAccount()) {
    // Text is sent as hex, but hex goes out as it is, so "hi" and "0x6869" reach the node as the
    // same bytes.
    return toSignature(await chain.web3.personalSign(isHex(data) ? data : toHex(data), wallet.address));
  }
  throw new Error('There is no signing account');
}
