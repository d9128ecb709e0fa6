import type { Store } from '../../models/store.ts';
import type { Factories } from '../libs/container.ts';
import type { ZerlinHttpClient } from '../libs/http-client.ts';
import { AuthenticityService } from './services/authenticity-service/authenticity-service.ts';
import { BalanceService } from './services/balance-service/balance-service.ts';
import { BatchService } from './services/batch-service/batch-service.ts';
import { BlockchainEventWatcherService } from './services/blockchain-event-watcher-service/blockchain-event-watcher-service.ts';
import { BlockchainUtilsService } from './services/blockchain-utils-service/blockchain-utils-service.ts';
import { CertificateAuthorizationService } from './services/certificate-authorization-service/certificate-authorization-service.ts';
import { CertificateDetails } from './services/certificate-details/certificate-details.ts';
import { CertificateProofService } from './services/certificate-proof-service/certificate-proof-service.ts';
import { CertificateService } from './services/certificate-service/certificate-service.ts';
import { CertificateUtilsService } from './services/certificate-utils-service/certificate-utils-service.ts';
import { ConfigurationService } from './services/configuration-service/configuration-service.ts';
import { ContractService } from './services/contract-service/contract-service.ts';
import { DiagnosisService } from './services/diagnosis-service/diagnosis-service.ts';
import { EventService } from './services/event-service/event-service.ts';
import { GasStationService } from './services/gas-station-service/gas-station-service.ts';
import { GetPastEventService } from './services/get-past-event-service/get-past-event-service.ts';
import { GlobalConfigurationService } from './services/global-configuration-service/global-configuration-service.ts';
import { IdentityService } from './services/identity-service/identity-service.ts';
import { JWTService } from './services/jwt-service/jwt-service.ts';
import { LostAndStolenService } from './services/lost-and-stolen-service/lost-and-stolen-service.ts';
import { MessageService } from './services/message-service/message-service.ts';
import { POAAndZelkService } from './services/poa-and-zelk-service/poa-and-zelk-service.ts';
import { SimpleStore } from './services/simple-store/simple-store.ts';
import { TransactionReadableService } from './services/transaction-readable-service/transaction-readable-service.ts';
import { UtilsService } from './services/utils-service/utils-service.ts';
import { WalletService } from './services/wallet-service/wallet-service.ts';
import { Web3Service } from './services/web3-service/web3-service.ts';
import { ZerlinAccessTokenCreatorService } from './services/zerlin-access-token-creator-service/zerlin-access-token-creator-service.ts';
import { ZerlinAccessTokenValidatorService } from './services/zerlin-access-token-validator-service/zerlin-access-token-validator-service.ts';
import { ZerlinAuthentificationService } from './services/zerlin-authentification-service/zerlin-authentification-service.ts';
import { ZerlinBlockchainProxyService } from './services/zerlin-blockchain-proxy-service/zerlin-blockchain-proxy-service.ts';
import { ZerlinEventEmitter } from './services/zerlin-event-emitter/zerlin-event-emitter.ts';
import { ZerlinPrivacyGatewayService } from './services/zerlin-privacy-gateway-service/zerlin-privacy-gateway-service.ts';
import { OwnChanges } from './zerlin-contract/own-changes.ts';

/** All services of a wallet, by the names under which they are injected. */
export interface WalletServices {
  /** Emits new chain events and cache changes. */
  eventEmitter: ZerlinEventEmitter;
  /** Many transactions at once. */
  batches: BatchService;
  /** Tokens, coins and credits. */
  balances: BalanceService;
  /** Polls for new chain events while they have listeners. */
  watcher: BlockchainEventWatcherService;
  /** Who may send messages to a certificate's owner. */
  authorizations: CertificateAuthorizationService;
  /** Checks a fetched document against its imprint. */
  authenticity: AuthenticityService;
  /** A certificate's issuer, owner and content. */
  details: CertificateDetails;
  /** Reads, issues, claims and transfers certificates. */
  certificates: CertificateService;
  configuration: ConfigurationService;
  gasStation: GasStationService;
  /** The protocol's contracts on the wallet's network. */
  contracts: ContractService;
  /** Why a transaction failed. */
  diagnosis: DiagnosisService;
  /** A certificate's history: transfers and issuers' events. */
  events: EventService;
  /** Identities of brands. */
  identities: IdentityService;
  /** Messages from issuers to owners. */
  messages: MessageService;
  /** The default query for reading certificates. */
  globalConfiguration: GlobalConfigurationService;
  /** Test tokens. */
  faucet: POAAndZelkService;
  cache: SimpleStore;
  /** Links, passphrases, signed proofs, imprints. */
  utils: UtilsService;
  /** The wallet's account: its address, and all signing. */
  wallet: WalletService;
  /** The chain client. */
  chain: Web3Service;
  /** Signs, decodes and verifies JWTs. */
  jwt: JWTService;
  /** Whether a certificate can be claimed, whether an id is free. */
  certificateUtils: CertificateUtilsService;
  accessTokenValidator: ZerlinAccessTokenValidatorService;
  accessTokenCreator: ZerlinAccessTokenCreatorService;
  /** Finds the RPC server to upload content to. */
  privacyGateway: ZerlinPrivacyGatewayService;
  /** Cancels pending transactions. */
  blockchainUtils: BlockchainUtilsService;
  lostAndStolen: LostAndStolenService;
  /** What the wallet's own transactions have changed, for nodes that are behind them. */
  ownChanges: OwnChanges;
  /** Reads contract event logs. */
  pastEvents: GetPastEventService;
  /** The indexing service, or the chain where it is off. */
  proxy: ZerlinBlockchainProxyService;
  readableTransactions: TransactionReadableService;
  /** Credentials for reading content from an issuer's server. */
  authentification: ZerlinAuthentificationService;
  /** Proofs of ownership for third parties. */
  proofs: CertificateProofService;
  /** Shared by all wallets of one configuration. */
  http: ZerlinHttpClient;
  /** Backs the cache of all wallets; absent unless the host app called `setStore`. */
  store?: Store;
}

/** Each service is created on first access. */
export const walletServices: Factories<WalletServices> = {
  eventEmitter: () => new ZerlinEventEmitter(),
  batches: (services) => new BatchService(services),
  balances: (services) => new BalanceService(services),
  watcher: (services) => new BlockchainEventWatcherService(services),
  authorizations: (services) => new CertificateAuthorizationService(services),
  authenticity: (services) => new AuthenticityService(services),
  details: (services) => new CertificateDetails(services),
  certificates: (services) => new CertificateService(services),
  configuration: () => new ConfigurationService(),
  gasStation: (services) => new GasStationService(services),
  contracts: (services) => new ContractService(services),
  diagnosis: (services) => new DiagnosisService(services),
  events: (services) => new EventService(services),
  identities: (services) => new IdentityService(services),
  messages: (services) => new MessageService(services),
  globalConfiguration: () => new GlobalConfigurationService(),
  faucet: (services) => new POAAndZelkService(services),
  cache: (services) => new SimpleStore(services),
  utils: (services) => new UtilsService(services),
  wallet: (services) => new WalletService(services),
  chain: (services) => new Web3Service(services),
  jwt: (services) => new JWTService(services),
  certificateUtils: (services) => new CertificateUtilsService(services),
  accessTokenValidator: (services) => new ZerlinAccessTokenValidatorService(services),
  accessTokenCreator: (services) => new ZerlinAccessTokenCreatorService(services),
  privacyGateway: (services) => new ZerlinPrivacyGatewayService(services),
  blockchainUtils: (services) => new BlockchainUtilsService(services),
  lostAndStolen: (services) => new LostAndStolenService(services),
  ownChanges: (services) => new OwnChanges(services),
  pastEvents: (services) => new GetPastEventService(services),
  proxy: (services) => new ZerlinBlockchainProxyService(services),
  readableTransactions: (services) => new TransactionReadableService(services),
  authentification: (services) => new ZerlinAuthentificationService(services),
  proofs: (services) => new CertificateProofService(services),
};
