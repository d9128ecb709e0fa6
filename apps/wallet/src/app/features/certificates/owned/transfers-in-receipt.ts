import type { TransactionReceipt, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { issuerOnChain } from '@zerlin/zerlinjs/issuer';
import { defer, firstValueFrom, retry } from 'rxjs';
import type { ConfirmedTransfer } from './confirmed-transfers.service';

/** The topic of an ERC-721 contract's event `Transfer(address,address,uint256)`. */
const transferTopic = '0xddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef';

/** The network can go away right after a claim, which is announced only once. */
const issuerRetries = { count: 100, delay: 3000 };

/** The certificates that a transaction of the wallet has brought to it, or taken from it. */
export async function transfersInReceipt(
  wallet: ZerlinWallet,
  { blockNumber, logs }: TransactionReceipt,
): Promise<ConfirmedTransfer[]> {
  const { address, configuration, contracts } = wallet;
  const { options } = contracts.smartAssetContract;
  const isTransfer = (log: (typeof logs)[number]): boolean =>
    log.topics[0] === transferTopic && isSameAddress(log.address, options.address);
  const transfers = logs.filter(isTransfer).map(async ({ topics }) => {
    const [, from, to, id] = topics.map(BigInt);
    const tokenId = String(id);
    const hasCome = to === BigInt(address);
    if (!hasCome && from !== BigInt(address)) return [];
    const $issuer = defer(() => issuerOnChain(wallet, tokenId)).pipe(retry(issuerRetries));
    const issuer = hasCome ? await firstValueFrom($issuer) : undefined;
    return [{ wallet: address, network: configuration.networkName, tokenId, issuer, block: blockNumber }];
  });
  return (await Promise.all(transfers)).flat();
}
