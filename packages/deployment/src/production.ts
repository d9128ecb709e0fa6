import { appInProduction } from '#app-only';
import { addressEachService, type Deployment } from './deployment.ts';
import type { AppSettings } from './settings.ts';

/** The web edition has only its own settings, and reads no others. A server has only those that it needs of an SDK. */
export function production(settings: AppSettings): Deployment {
  const maker = settings.MAKER_DOMAIN;
  const brand = settings.BRAND_DOMAIN;
  return {
    ...appInProduction(settings),
    name: 'production',
    services: addressEachService((service) => `https://${service}.${maker}`),
    trustedSchemas: [`https://schemas.${maker}`, ...(settings.TRUSTED_SCHEMAS ?? '').split(' ').filter(Boolean)],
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
      siteKey: 'https://verify.walletconnect.org/v3/public-key',
      prices: 'https://api.coingecko.com',
    },
    requestPlaceholderOrigin: `http://www.${maker}`,
    rooms: {
      origins: [`https://rooms.${maker}`],
      directories: {
        test: 'http://127.0.0.1:3000',
        dev: `https://rooms-directory-dev.${maker}`,
        uat: `https://rooms-directory-uat.${maker}`,
        prod: `https://rooms-directory.${maker}`,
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

    analytics: { key: settings.ANALYTICS_KEY, url: `https://${settings.ANALYTICS_HOST}/2/httpapi` },
    errorReportsDsn: settings.ERROR_REPORTS_DSN,

    walletRewardAddress: settings.WALLET_REWARD_ADDRESS,
    brandRewardAddress: settings.BRAND_REWARD_ADDRESS,
  };
}
