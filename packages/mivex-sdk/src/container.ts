import { registerSingletons, type Factories } from '@zerlin/zerlinjs/kit';
import { ContractService } from './network/contract-service.ts';
import { EnvironmentService } from './network/environment-service.ts';
import { FetchRoomService } from './network/fetch-room-service.ts';
import { HttpService } from './network/http-service.ts';
import { RightService } from './rights/right-service.ts';
import { BouncerService } from './rooms/bouncer-service.ts';
import { MessageService } from './rooms/message-service.ts';
import { PayloadService } from './rooms/payload-service.ts';
import { RoomService } from './rooms/room-service.ts';
import { RoomsService } from './rooms/rooms-service.ts';
import { RPCJSONService } from './rooms/rpc-json-service.ts';
import { WebsocketService } from './rooms/websocket-service.ts';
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
  payload: PayloadService;
  rpc: RPCJSONService;
  bouncer: BouncerService;
  messages: MessageService;
  websockets: WebsocketService;
  room: RoomService;
  rooms: RoomsService;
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
  payload: ({ wallets }) => new PayloadService(wallets),
  rpc: ({ payload, http }) => new RPCJSONService(payload, http),
  bouncer: ({ rpc, http, environment, fetchRoom }) => new BouncerService(rpc, http, environment, fetchRoom),
  messages: () => new MessageService(),
  websockets: ({ fetchRoom, payload, messages }) => new WebsocketService(fetchRoom, payload, messages),
  room: ({ wallets, fetchRoom, rights, rpc, websockets, messages }) =>
    new RoomService(wallets, fetchRoom, rights, rpc, websockets, messages),
  rooms: ({ room }) => new RoomsService(room),
};

/** New services, which share nothing with those of another container. */
export function createContainer(): Services {
  const services = {} as Services;
  registerSingletons(services, factories);
  return services;
}
