import { appInSandbox } from '#app-only';
import { addressEachService, type Deployment } from './deployment.ts';

// The error reporter and the relay need absolute URLs. Node has no `location`.
const { protocol, host, port } = (globalThis.location as Location | undefined) ?? {
  protocol: 'http:',
  host: 'localhost',
  port: '',
};

/**
 * The local sandbox. The server of the page forwards `/sandbox/…` to it.
 * The keys are public test values that work only with the sandbox.
 */
export const sandbox: Deployment = {
  ...appInSandbox(),
  name: 'sandbox',
  services: {
    ...addressEachService((service) => `/sandbox/${service}`),
    // An origin of its own: a frame of the wallet's origin could read its storage.
    exchange: `${protocol}//exchange.localhost${port && `:${port}`}/sandbox/exchange`,
  },
  trustedSchemas: ['/sandbox/schemas', '/sandbox/earlier-schemas'],
  certificateLinkHosts: {
    testnet: ['testnet.localhost', 'test.localhost'],
    mainnet: ['mainnet.localhost', 'certificates.localhost', 'link.localhost'],
    zerlintestnet: ['zerlintestnet.localhost', 'dev.localhost'],
    mumbai: ['mumbai.localhost', 'polygon-test.localhost'],
    polygon: ['polygon.localhost'],
    quomet: ['quomet.localhost'],
    marvolt: ['marvolt.localhost'],
    norelle: ['norelle.localhost'],
  },
  dispatcherHosts: ['dispatch.localhost'],
  badgeLinkHost: 'badges.localhost',
  gasStations: {
    ethereum: '/sandbox/gas-station',
    polygon: '/sandbox/gas-station',
    testnet: '/sandbox/gas-station',
    mainnet: '/sandbox/gas-station',
  },
  googleDrive: { url: '/sandbox/drive', scopes: ['drive.file', 'drive.appdata'] },
  walletConnectWakeUpLink: 'https://maker.localhost/wc',
  connectedApps: {
    nodes: {
      1: '/sandbox/node-ethereum',
      77: '/sandbox/node-testnet',
      99: '/sandbox/node-mainnet',
      137: '/sandbox/node-polygon',
    },
    explorers: {
      1: 'https://explorer.localhost/ethereum',
      77: 'https://explorer.localhost/testnet',
      99: 'https://explorer.localhost/mainnet',
      137: 'https://explorer.localhost/polygon',
    },
    relay: `${protocol.replace('http', 'ws')}//${host}/sandbox/relay`,
    siteKey: '/sandbox/sender-sites/key',
    prices: '/sandbox/prices',
  },
  requestPlaceholderOrigin: 'http://localhost',
  rooms: {
    origins: ['https://rooms.localhost'],
    directories: {
      test: '/sandbox/rooms',
      dev: '/sandbox/rooms',
      uat: '/sandbox/rooms',
      prod: '/sandbox/rooms',
    },
    chainList: '/sandbox/chain-list/chains.json',
    metadata: '/sandbox/rooms-metadata',
    tokenLogos: '/sandbox/token-logos',
    walletExtension: { website: 'https://extension.localhost', appLinks: 'https://extension-app.localhost' },
  },
  makerWebsite: 'https://maker.localhost',
  makerMail: 'contact@maker.localhost',
  chinaRegistration: { number: 'ICP-12345678', url: 'https://registry.localhost' },
  brandWebsite: 'https://brand.localhost',
  appStorePage: 'https://app-store.localhost/app/id123456789',
  playStorePage: 'https://play-store.localhost/store/apps/details?id=com.zerlin.wallet',

  analytics: { key: '5c'.repeat(16), url: '/sandbox/analytics/2/httpapi' },
  errorReportsDsn: `${protocol}//${'5d'.repeat(16)}@${host}/sandbox/errors/1`,

  walletRewardAddress: `0x${'22'.repeat(20)}`,
  brandRewardAddress: `0x${'33'.repeat(20)}`,
};
