import { registerSingletons, type Factories } from '@zerlin/zerlinjs/kit';
import { ContractService } from './network/contract-service.ts';
import { EnvironmentService } from './network/environment-service.ts';
import { FetchRoomService } from './network/fetch-room-service.ts';
import { HttpService } from './network/http-service.ts';
import { RightService } from './rights/right-service.ts';
import { MetamaskService } from './wallet/metamask-service.ts';
import { ProxyWalletService } from './wallet/proxy-wallet-service.ts';

export interface Services {
  http: HttpService;
  environment: EnvironmentService;
  contract: ContractService;
  fetchRoom: FetchRoomService;
  rights: RightService;
  metamask: MetamaskService;
  wallets: ProxyWalletService;
}

/** Each service is created on first access. */
const factories: Factories<Services> = {
  http: () => new HttpService(),
  environment: () => new EnvironmentService(),
  contract: ({ environment }) => new ContractService(environment),
  fetchRoom: ({ http, contract }) => new FetchRoomService(http, contract),
  rights: ({ fetchRoom }) => new RightService(fetchRoom),
  metamask: () => new MetamaskService(),
  wallets: ({ rights, metamask }) => new ProxyWalletService(rights, metamask),
};

/** New services, which share nothing with those of another container. */
export function createContainer(): Services {
  const services = {} as Services;
  registerSingletons(services, factories);
  return services;
}
