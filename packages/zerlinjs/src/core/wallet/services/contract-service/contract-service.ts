import type { ContractKey } from '../../../../models/configuration.ts';
import { ContractName, type Contract, type ContractHandles } from '../../../../models/contracts.ts';
import { createContract } from '../../../libs/chain-client/contract.ts';
import { Service } from '../../service.ts';
import { ZerlinContract } from '../../zerlin-contract/zerlin-contract.ts';

/** The protocol's contracts on the wallet's network, bound to the wallet's account. */
export class ContractService
  extends Service<
    'balances' | 'wallet' | 'chain' | 'faucet' | 'configuration' | 'utils' | 'eventEmitter' | 'ownChanges'
  >
  implements ContractHandles
{
  /** Contract names by address, in the letter case of the configuration. */
  readonly reverseMapper: Partial<Record<string, ContractName>> = {};

  readonly smartAssetContract = this.create('smartAsset', ContractName.smartAssetContract)!;
  readonly identityContract = this.create('identity', ContractName.identityContract)!;
  readonly zelkContract = this.create('zelk', ContractName.zelkContract)!;
  readonly storeContract = this.create('store', ContractName.storeContract)!;
  readonly creditHistoryContract = this.create('creditHistory', ContractName.creditHistoryContract)!;
  readonly whitelistContract = this.create('whitelist', ContractName.whitelistContract)!;
  readonly stakingContract = this.create('staking', ContractName.stakingContract)!;

  readonly eventContract = this.createIfConfigured('eventZerlin', ContractName.eventContract);
  readonly lostContract = this.createIfConfigured('lost', ContractName.lostContract);
  readonly messageContract = this.createIfConfigured('message', ContractName.messageContract);
  readonly userActionContract = this.createIfConfigured('userAction', ContractName.userActionContract);
  readonly updateSmartAssetContract = this.createIfConfigured(
    'updateSmartAssets',
    ContractName.updateSmartAssetContract,
  );

  /** Finds a contract by its `ContractName`, or by its address exactly as it was configured. */
  readonly getInstanceFromAddressOrName = (addressOrName: string): Contract | undefined =>
    this[(this.reverseMapper[addressOrName] ?? addressOrName) as ContractName] as Contract | undefined;

  /** The contract of this name; fails where the network has none. */
  readonly existing = <Name extends ContractName>(name: Name): NonNullable<ContractHandles[Name]> => {
    const contract = (this as ContractHandles)[name];
    if (!contract) throw new Error(`this contract does not exist ${name}`);
    return contract;
  };

  private create<Name extends ContractName>(key: ContractKey, name: Name): ContractHandles[Name] | undefined {
    const { abi, address = '' } = this.services.configuration.zerlinConfiguration[key] ?? {};
    if (!abi) {
      console.error(`this contract does not have configuration ${key}`);
      return undefined;
    }
    this.reverseMapper[address] = name;
    const contract = createContract(this.services.chain.web3, abi, address);
    return new ZerlinContract(contract, this.services).makeZerlin() as unknown as ContractHandles[Name];
  }

  private createIfConfigured<Name extends ContractName>(
    key: ContractKey,
    name: Name,
  ): ContractHandles[Name] | undefined {
    const { abi, address } = this.services.configuration.zerlinConfiguration[key] ?? {};
    return abi && address ? this.create(key, name) : undefined;
  }
}
