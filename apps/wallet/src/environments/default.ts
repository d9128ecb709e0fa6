import { deployment, type Network } from '@zerlin/deployment';

type LinkByLanguage = Readonly<Record<string, string>> & { readonly default: string };

const { services, makerWebsite } = deployment;

const contactForm = { region: 'na1', target: '#hubspotForm', portalId: deployment.contactForm.accountId };

/** What all editions share. */
export const defaultCommonEnvironment = {
  appDisplayName: 'Zerlin',
  secureStorageKey: 'ZerlinKeyStore',
  hasOnboarding: true,

  /** Networks without an entry use the node that their contract-address file names. */
  blockchainProvider: { mainnet: services['node-mainnet'], testnet: services['node-testnet'] } as Readonly<
    Partial<Record<Network, string>>
  >,
  blockchainProxy: { enable: true, host: `${services.indexing}/report`, base: services.indexing },
  transactionOptions: { gas: 400_000, gasPrice: 10_000_000_000 },
  /** Certificates of other issuers are refused; an empty list accepts every issuer. */
  authorizedIssuers: [] as readonly string[],
  passphraseSecret: deployment.passphraseSecret,
  backupSecret: deployment.backupSecret,
  testMnemonicPrivateKey: deployment.testMnemonicPrivateKey,

  certificateLinkHosts: deployment.certificateLinkHosts,
  dispatcherHosts: deployment.dispatcherHosts,
  walletConnectWakeUpLink: deployment.walletConnectWakeUpLink,
  connectedApps: deployment.connectedApps,
  demoPassportEndpoint: `${services.demo}/certificate/demo`,
  ocrUrl: `${services.ocr}/ocrSerialNumber`,
  zozid: deployment.imageRecognition,

  zerlinApi: { url: services.api },
  zerlinCustodial: { url: `${services.custodial}/v1/:network`, partnerOrigins: deployment.custodialPartnerOrigins },
  walletApi: { url: services.wallet },
  poap: { url: services.badges, linkHost: deployment.badgeLinkHost },
  rooms: { origins: deployment.rooms.origins, lounge: `${deployment.rooms.origins[0]}/app/lounges/10/thebar` },
  exchange: { url: services.exchange },
  jwtAuthUrl: services.tokens,
  captcha: deployment.captcha,
  scriptSources: deployment.scriptSources,
  canRequestFaucetUrl: `${services.faucet}/faucet/canRequest`,
  countryUrl: services.countries,
  proxyAuthorizedDomain: `${services.share}/proxifier/authorized.json`,
  /** Relative URLs are resolved against `placeholderOrigin`. */
  requestProxy: { base: services.proxy, placeholderOrigin: deployment.requestPlaceholderOrigin },
  walletVersionUrl: `${services.share}/walletVersion.json`,

  analytics: deployment.analytics,
  sentry: { dsn: deployment.errorReportsDsn },
  slack: deployment.chatHook,
  webIdGoogleDrive: deployment.googleClientId,
  googleDrive: deployment.googleDrive,
  baiduAPI: { apiKey: '' },
  batchAPI: { androidAPIKey: deployment.push.androidKey, iOSAPIKey: deployment.push.iosKey },
  walletConnectV2: {
    projectId: deployment.walletConnectProjectId,
    metadata: {
      name: 'Zerlin .Wallet',
      description: 'Zerlin .Wallet',
      url: makerWebsite,
      icons: [`${makerWebsite}/logo.png`],
    },
  },
  hubspotScript: deployment.contactForm.script,
  hubspotForms: {
    'fr-FR': { ...contactForm, formId: deployment.contactForm.frenchFormId, locale: 'fr' },
    'en-US': { ...contactForm, formId: deployment.contactForm.englishFormId },
  },

  appURL: { appleStore: deployment.appStorePage, playStore: deployment.playStorePage },
  pgeneveUrl: `${services.hallmark}/secure?`,
  swissmadeUrl: `${services.hallmark}/secure?`,
  chinaRegistration: deployment.chinaRegistration,
  zerlinWebsite: makerWebsite,
  zerlinContact: deployment.makerMail,
  zerlinTwitter: 'zerlinProject',
  zerlinInstagram: null as string | null,
  privacyPoliciesLink: {
    default: `${makerWebsite}/privacy-policy`,
    'zh-cn': `${makerWebsite}/zh/privacy-policy`,
    'zh-tw': `${makerWebsite}/zh/privacy-policy`,
  } as LinkByLanguage,
  userAgreementsLink: {
    default: `${makerWebsite}/terms-of-use`,
    'zh-cn': `${makerWebsite}/zh/terms-of-use`,
    'zh-tw': `${makerWebsite}/zh/terms-of-use`,
  } as LinkByLanguage,
};

/** The base of the production editions. */
export const defaultProdEnvironment = {
  ...defaultCommonEnvironment,
  environment: 'prod',
  production: true,
  network: 'mainnet' as Network,

  zerlinshareUrl: services.share,
  deeplinkURL: `${services.share}/deeplink`,
  partnersLinks: `${services.share}/partnersLinks/`,
  walletConnectVerified: `${services.share}/public/wallet-connect-verified-website.json`,
  uwrUrl: `${services.share}/uwr/`,
  resellOrvelle: `${services.reseller}/orvelle`,
  orvelleAddress: deployment.resellerAddress,
};
