import { getAddress } from 'viem';
import { blockchainEventsName } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { checkReply, replies } from '../../../libs/indexing-replies.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { readContractList } from '../../../libs/read-contract-list.ts';
import { Service } from '../../service.ts';
import { ownerOnChain } from '../certificate-service/owner-on-chain.ts';

/** Milliseconds for which the indexing service waits for its turn behind the node. */
const nodeTimeout = 5000;

/** The indexing service knows of no identity for the address. */
export class NoIdentityError extends Error {}

/** Reads from the indexing service or, when it is disabled, from the contracts, which can take many requests. */
export class ZerlinBlockchainProxyService extends Service<
  'contracts' | 'http' | 'configuration' | 'wallet' | 'accessTokenCreator' | 'pastEvents'
> {
  /** Fails when the certificate has no owner. The indexing service is asked only if the node names none: it lags behind. */
  readonly ownerOf = async (certificateId: ZerlinTokenId): Promise<string> => {
    // The id may come from an untrusted token and goes into a URL path.
    if (!/^-?\d+$/.test(String(certificateId))) throw new Error(`This is no certificate id: ${certificateId}`);

    const { configuration, http } = this.services;
    const askNode = async () => ownerOnChain(this.services, certificateId);
    if (!configuration.isProxyEnable()) return (await askNode()).toLowerCase();
    return withTimeout(nodeTimeout, askNode()).catch(async () => {
      const { networkName } = configuration.zerlinConfiguration;
      const endpoint = configuration.getBlockChainProxyEndpoint();
      return checkReply(replies.owner, await http.fetch(`${endpoint}/nft/${networkName}/ownerOf/${certificateId}`));
    });
  };

  readonly getAllMyCertificateIds = async (): Promise<ZerlinTokenId[]> => {
    const { configuration, http, contracts, wallet, accessTokenCreator } = this.services;
    if (configuration.isProxyEnable()) {
      const { networkName } = configuration.zerlinConfiguration;
      const list = await http.fetch(
        `${configuration.getBlockChainProxyEndpoint()}/nft/me/list?network=${networkName}`,
        { headers: { authorization: `Bearer ${await accessTokenCreator.createWalletAccessToken()}` } },
      );
      return checkReply(replies.certificates, list).map(({ tokenId }) => tokenId);
    }
    const { balanceOf, tokenOfOwnerByIndex } = contracts.smartAssetContract.methods;
    return readContractList(await balanceOf(wallet.address).call(), (index) =>
      tokenOfOwnerByIndex(wallet.address, index).call(),
    );
  };

  /** The ids of the messages that the wallet received. */
  readonly getAllMyMessageIds = async (): Promise<ZerlinTokenId[]> => {
    const { configuration, contracts, wallet, pastEvents } = this.services;
    if (configuration.isProxyEnable()) {
      const sent = await pastEvents.getPastEvents(
        ContractName.messageContract,
        blockchainEventsName.message.MessageSent,
        { filter: { _receiver: wallet.address }, fromBlock: 0, toBlock: 'latest' },
      );
      return checkReply(replies.sentMessages, sent).map(({ returnValues }) => Number(returnValues._messageId));
    }

    const { messageLengthByReceiver, receiverToMessageIds } = contracts.existing('messageContract').methods;
    return readContractList(await messageLengthByReceiver(wallet.address).call(), (index) =>
      receiverToMessageIds(wallet.address, index).call(),
    );
  };

  /** The URL of the issuer's last validated identity. */
  readonly getAddressURI = async (address: string): Promise<string> => {
    const { configuration, contracts, pastEvents } = this.services;
    if (!configuration.isProxyEnable()) return contracts.identityContract.methods.addressURI(address).call();

    const validated = await pastEvents.getPastEvents(
      ContractName.identityContract,
      blockchainEventsName.identity.IdentityValidate,
      { filter: { _identity: getAddress(address.toLowerCase()) } },
    );
    const newest = validated.at(-1);
    if (!newest) throw new NoIdentityError('No uri validated for this identity');
    return checkReply(replies.identityURI, newest.returnValues['_uri']);
  };
}
