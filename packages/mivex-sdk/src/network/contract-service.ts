import { ChainClient, createContract } from '@zerlin/zerlinjs/kit';
import { erc721ABI } from '../data/abi.ts';
import type { EnvironmentService } from './environment-service.ts';

/** Reaches the room contract. */
export class ContractService {
  readonly #environment: EnvironmentService;

  constructor(environment: EnvironmentService) {
    this.#environment = environment;
  }

  erc721Contract() {
    const { defaultProvider, roomContractAddress } = this.#environment.environment;
    return createContract(new ChainClient(defaultProvider), erc721ABI, roomContractAddress);
  }
}
