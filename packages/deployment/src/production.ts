import { addressEachService, type Deployment } from './deployment.ts';

const domain = /^[a-z0-9-]+(\.[a-z0-9-]+)+$/;
const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const chainAddress = /^0x[0-9a-f]{40}$/i;
/** Zero or more HTTPS origins, separated by spaces, each written like `URL.origin`. */
const origins = /^(https:\/\/[a-z0-9.-]+(:\d+)?( (?=h)|$))*$/;

/** The settings that a production build requires, each with the pattern that it must match. */
export const productionSettings = {
  MAKER_DOMAIN: domain,
  BRAND_DOMAIN: domain,
  BACKUP_SECRET: /^[0-9a-f]{64}$/i,
  PASSPHRASE_SECRET: /^0x[0-9a-f]{64}$/i,
  APP_STORE_ID: /^\d{9,10}$/,
  ANALYTICS_KEY: /^[0-9a-f]{32}$/i,
  ANALYTICS_HOST: domain,
  CAPTCHA_V2_KEY: /^[\w-]{40}$/,
  CAPTCHA_V3_KEY: /^[\w-]{40}$/,
  CUSTODIAL_PARTNER_ORIGINS: origins,
  CHINA_REGISTRATION: /^([\p{L}\d-]{8,30})?$/u,
  CONTACT_FORM_ACCOUNT: /^\d+$/,
  CONTACT_FORM_FRENCH: uuid,
  CONTACT_FORM_ENGLISH: uuid,
  ERROR_REPORTS_DSN: /^https:\/\/[0-9a-f]{32}@[^/]+\/\d+$/,
  IMAGE_RECOGNITION_PRODUCT: /^\S+$/,
  IMAGE_RECOGNITION_DEVICE: /^\S+$/,
  GOOGLE_CLIENT_ID: /^\d{12}-[a-z0-9]{32}(\.[a-z]+)+$/,
  PUSH_ANDROID_KEY: /^[0-9A-F]{30}$/,
  PUSH_IOS_KEY: /^[0-9A-F]{30}$/,
  WALLETCONNECT_PROJECT_ID: /^[0-9a-f]{32}$/i,
  POLYGON_ROOM_CONTRACT: chainAddress,
  MUMBAI_ROOM_CONTRACT: chainAddress,
  /** The address at the node provider, with the account's key in its path. */
  ROOMS_NODES: /^https:\/\/[^\s?#]+[^\s?#/]$/,
  /** The node provider of the Ethereum chains, and the project's id there. */
  ETHEREUM_NODES_DOMAIN: domain,
  ETHEREUM_NODES_PROJECT: /^[0-9a-f]{32}$/,
  RESELLER_ADDRESS: chainAddress,
  WALLET_REWARD_ADDRESS: chainAddress,
  BRAND_REWARD_ADDRESS: chainAddress,
} as const;

export type ProductionSettings = Record<keyof typeof productionSettings, string>;

/** Takes the settings out of `given`; the error names those that are missing or malformed, never their values. */
export function readProductionSettings(given: Record<string, string | undefined>): ProductionSettings {
  const names = Object.keys(productionSettings) as (keyof ProductionSettings)[];
  const wrong = names.filter((name) => !productionSettings[name].test(given[name] ?? ''));
  if (wrong.length) {
    throw new Error(`These settings of the deployment are missing or malformed: ${wrong.join(', ')}`);
  }
  return Object.fromEntries(names.map((name) => [name, given[name] ?? ''])) as ProductionSettings;
}

export function production(settings: ProductionSettings): Deployment {
  const maker = settings.MAKER_DOMAIN;
  const brand = settings.BRAND_DOMAIN;
  const ethereumNode = (chain: string): string =>
    `https://${chain}.${settings.ETHEREUM_NODES_DOMAIN}/v3/${settings.ETHEREUM_NODES_PROJECT}`;
  return {
    name: 'production',
    services: addressEachService((service) => `https://${service}.${maker}`),
    certificateLinkHosts: {
      testnet: [`testnet.${maker}`, `test.${maker}`],
      mainnet: [`certificates.${maker}`, `mainnet.${maker}`, `link.${maker}`],
      zerlintestnet: [`zerlintestnet.${maker}`, `dev.${maker}`],
      mumbai: [`mumbai.${maker}`, `polygon-test.${maker}`],
      polygon: [`polygon.${maker}`],
      quomet: [`quomet.${maker}`],
      marvolt: [`marvolt.${maker}`],
      norelle: [`certificates.${brand}`],
    },
    dispatcherHosts: [`dispatch.${maker}`],
    badgeLinkHost: 'poap.xyz',
    gasStations: {
      ethereum: 'https://ethgasstation.info',
      polygon: 'https://gasstation.polygon.technology',
      testnet: `https://testnet.${maker}`,
      mainnet: `https://certificates.${maker}`,
    },
    googleDrive: {
      url: 'https://www.googleapis.com',
      scopes: ['https://www.googleapis.com/auth/drive.file', 'https://www.googleapis.com/auth/drive.appdata'],
    },
    walletConnectWakeUpLink: `https://www.${maker}/wc`,
    connectedApps: {
      nodes: {
        1: `https://node-ethereum.${maker}`,
        77: `https://node-testnet.${maker}`,
        99: `https://node-mainnet.${maker}`,
        137: `https://node-polygon.${maker}`,
      },
      explorers: {
        1: 'https://etherscan.io',
        77: 'https://blockscout.com/poa/sokol',
        99: 'https://blockscout.com/poa/core',
        137: 'https://polygonscan.com',
      },
      relay: 'wss://relay.walletconnect.org',
      prices: 'https://api.coingecko.com',
    },
    requestPlaceholderOrigin: `http://www.${maker}`,
    custodialPartnerOrigins: settings.CUSTODIAL_PARTNER_ORIGINS.split(' ').filter(Boolean),
    rooms: {
      origins: [`https://rooms.${maker}`],
      directories: {
        test: 'http://127.0.0.1:3000',
        dev: `https://rooms-directory-dev.${maker}`,
        uat: `https://rooms-directory-uat.${maker}`,
        prod: `https://rooms-directory.${maker}`,
      },
      contracts: { 137: settings.POLYGON_ROOM_CONTRACT, 80001: settings.MUMBAI_ROOM_CONTRACT },
      nodes: { 137: `${settings.ROOMS_NODES}/polygon/mainnet`, 80001: `${settings.ROOMS_NODES}/polygon/mumbai` },
      checkNodes: {
        1: ethereumNode('mainnet'),
        3: ethereumNode('ropsten'),
        42: ethereumNode('kovan'),
        77: `https://node-testnet.${maker}`,
        99: `https://node-mainnet.${maker}`,
        137: `https://node-polygon.${maker}`,
        80001: `${settings.ROOMS_NODES}/polygon/mumbai`,
      },
      chainList: 'https://chainid.network/chains.json',
      metadata: 'https://raw.githubusercontent.com/Zerlin/mivex-metadata/main',
      tokenLogos: 'https://storage.googleapis.com',
      walletExtension: { website: 'https://metamask.io', appLinks: 'https://metamask.app.link' },
    },
    makerWebsite: `https://www.${maker}`,
    makerMail: `contact@${maker}`,
    chinaRegistration: { number: settings.CHINA_REGISTRATION, url: 'https://beian.miit.gov.cn' },
    brandWebsite: `https://www.${brand}`,
    appStorePage: `https://apps.apple.com/app/id${settings.APP_STORE_ID}`,
    playStorePage: 'https://play.google.com/store/apps/details?id=com.zerlin.wallet',

    backupSecret: settings.BACKUP_SECRET,
    passphraseSecret: settings.PASSPHRASE_SECRET,
    testMnemonicPrivateKey: async () => '',
    analytics: { key: settings.ANALYTICS_KEY, url: `https://${settings.ANALYTICS_HOST}/2/httpapi` },
    captcha: {
      script: 'https://www.recaptcha.net/recaptcha/api.js', // reached from China too
      v2Key: settings.CAPTCHA_V2_KEY,
      v3Key: settings.CAPTCHA_V3_KEY,
    },
    contactForm: {
      script: 'https://js.hsforms.net/forms/embed/v2.js',
      accountId: settings.CONTACT_FORM_ACCOUNT,
      frenchFormId: settings.CONTACT_FORM_FRENCH,
      englishFormId: settings.CONTACT_FORM_ENGLISH,
    },
    errorReportsDsn: settings.ERROR_REPORTS_DSN,
    imageRecognition: {
      productId: settings.IMAGE_RECOGNITION_PRODUCT,
      deviceId: settings.IMAGE_RECOGNITION_DEVICE,
    },
    googleClientId: settings.GOOGLE_CLIENT_ID,
    push: { androidKey: settings.PUSH_ANDROID_KEY, iosKey: settings.PUSH_IOS_KEY },
    walletConnectProjectId: settings.WALLETCONNECT_PROJECT_ID,

    resellerAddress: settings.RESELLER_ADDRESS,
    walletRewardAddress: settings.WALLET_REWARD_ADDRESS,
    brandRewardAddress: settings.BRAND_REWARD_ADDRESS,
  };
}
