/** The maker's services. The name is the path in the sandbox and the subdomain in production. */
const makerServices = [
  'api', // identities of the issuers
  'badges', // attendance badges
  'contracts', // contract addresses of each network
  'countries', // country lookup for a device
  'custodial', // wallets that the maker keeps for partners
  'demo', // certificates to try the wallet with
  'exchange', // web app of the exchange tab
  'faucet', // coins of the test networks
  'hallmark', // forwards to the hallmark authority's site and its code lookup
  'indexing', // owned certificates and contract events
  'node-mainnet',
  'node-testnet',
  'ocr', // reads serial numbers in photos
  'proxy', // forwards requests from regions where hosts are blocked
  'reseller',
  'schemas', // JSON schemas of the documents whose imprints are on the chain
  'share', // version file, allow-lists, labels, deep links
  'tokens', // tokens for wallets that passed the captcha
  'wallet', // subscriptions to brands
] as const;

export type MakerService = (typeof makerServices)[number];

export type Network = 'testnet' | 'mainnet' | 'zerlintestnet' | 'mumbai' | 'polygon' | 'quomet' | 'marvolt' | 'norelle';

/** All that differs between two deployments of the wallet. Addresses have no final slash. */
export interface Deployment extends AppDeployment {
  name: 'sandbox' | 'production';
  services: Readonly<Record<MakerService, string>>;
  /** Where the maker's JSON schemas lie, the service `schemas` among them. Only under these is a document authentic. */
  trustedSchemas: readonly string[];
  /** Hosts of a network's certificate links; links are written with the first. */
  certificateLinkHosts: Readonly<Record<Network, readonly [string, ...string[]]>>;
  /** Hosts that resolve a link to the certificate link to use instead. */
  dispatcherHosts: readonly string[];
  /** Host of the links that claim an attendance badge. */
  badgeLinkHost: string;
  /** Gas price services, for the transactions of connected apps. */
  gasStations: { ethereum: string; polygon: string; testnet: string; mainnet: string };
  /** The Google Drive API and its OAuth scopes, which cover only the wallet's own files. */
  googleDrive: { url: string; scopes: readonly string[] };
  /** Opened by other apps to wake the wallet, without a request in it. */
  walletConnectWakeUpLink: string;
  connectedApps: ConnectedAppsDeployment;
  /** Base for parsing relative URLs. */
  requestPlaceholderOrigin: string;
  rooms: RoomsDeployment;
  makerWebsite: string;
  makerMail: string;
  /** The registration that a web site in China must show. Without a number the web edition shows none. */
  chinaRegistration: { number: string; url: string };
  brandWebsite: string;
  appStorePage: string;
  playStorePage: string;

  analytics: { key: string; url: string };
  errorReportsDsn: string;

  walletRewardAddress: string;
  brandRewardAddress: string;
}

/** What only the phone app uses. The public web edition is built without it. */
export interface AppDeployment {
  /** 64 hexadecimal digits. Encrypts backups: changing it makes existing ones unreadable. */
  backupSecret: string;
  /** "0x" and 64 hexadecimal digits. Decrypts the encrypted passphrases in issuers' links. */
  passphraseSecret: string;
  /** For the test page of encrypted phrases: loads the base64 of a PKCS#8 RSA key. Empty in production. */
  testMnemonicPrivateKey: () => Promise<string>;
  /** Allow-list of the partner origins that a link may name as its callback or redirect. */
  custodialPartnerOrigins: readonly string[];
  captcha: { script: string; v2Key: string; v3Key: string };
  contactForm: { script: string; accountId: string; frenchFormId: string; englishFormId: string };
  /** Where those two services load their scripts from, as the Content-Security-Policy names it. */
  scriptSources: readonly string[];
  /** The maker's account at the service that recognises a product in a photo. */
  imageRecognition: { productId: string; deviceId: string };
  googleClientId: string;
  push: { androidKey: string; iosKey: string };
  walletConnectProjectId: string;
  roomChains: RoomChains;
  resellerAddress: string;
  /** The web-hook of the maker's chat. `path` and `apikey` may be empty. */
  chatHook: { host: string; path: string; apikey: string };
}

/** What the apps that connect to the wallet need. */
export interface ConnectedAppsDeployment {
  /** The JSON-RPC nodes of the chains on which the wallet sends their transactions, by chain id. */
  nodes: Readonly<Record<DappChainId, string>>;
  /** Public block explorers, by chain id. An account's page is at `/address/<address>`. */
  explorers: Readonly<Record<DappChainId, string>>;
  /** The WebSocket relay of WalletConnect 2. */
  relay: string;
  /** The key of the tokens by which WalletConnect 2 tells from which site an app asks. */
  siteKey: string;
  /** Coin prices in dollars. */
  prices: string;
}

/** Ethereum, the test network, the main network and Polygon. */
export type DappChainId = 1 | 77 | 99 | 137;

/** The token-gated rooms. */
export interface RoomsDeployment {
  /** Origins of the rooms web app. Only these get the wallet's authorizations; the first has the lounge. */
  origins: readonly [string, ...string[]];
  /** The directory server of each environment that the rooms SDK knows. */
  directories: Readonly<Record<'test' | 'dev' | 'uat' | 'prod', string>>;
  /** The public registry of chain ids, a JSON array. */
  chainList: string;
  /** The public files about rooms: lists of verified and special ones, and the default icon of a token. */
  metadata: string;
  /** The host of the public store of token logos. */
  tokenLogos: string;
  /** Pages of the browser extension that can authorize for a wallet: its home page, and the base of its app links. */
  walletExtension: { website: string; appLinks: string };
}

/** The chains of the token-gated rooms. */
export interface RoomChains {
  /** The contract whose tokens are the rooms, by chain id. */
  contracts: Readonly<Record<137 | 80001, string>>;
  /** The JSON-RPC nodes through which it is read, by chain id. */
  nodes: Readonly<Record<137 | 80001, string>>;
  /** The JSON-RPC nodes through which the access checks read tokens, by chain id. `chainList` has those of others. */
  checkNodes: Readonly<Partial<Record<string, string>>>;
}

export function addressEachService(address: (service: MakerService) => string): Record<MakerService, string> {
  return Object.fromEntries(makerServices.map((service) => [service, address(service)])) as Record<
    MakerService,
    string
  >;
}
