import { addressEachService, type Deployment } from './deployment.ts';

const domain = /^[a-z0-9-]+(\.[a-z0-9-]+)+$/;
const chainAddress = /^0x[0-9a-f]{40}$/i;

/** What the build of a production bundle must be given, and the form that each value has. */
export const productionSettings = {
  MAKER_DOMAIN: domain,
  BRAND_DOMAIN: domain,
  BACKUP_SECRET: /^[0-9a-f]{64}$/i,
  PASSPHRASE_SECRET: /^0x[0-9a-f]{64}$/i,
  ANALYTICS_KEY: /^[0-9a-f]{32}$/i,
  ANALYTICS_HOST: domain,
  CAPTCHA_V2_KEY: /^[\w-]{40}$/,
  CAPTCHA_V3_KEY: /^[\w-]{40}$/,
  ERROR_REPORTS_DSN: /^https:\/\/[0-9a-f]{32}@[^/]+\/\d+$/,
  GOOGLE_CLIENT_ID: /^\d{12}-[a-z0-9]{32}(\.[a-z]+)+$/,
  PUSH_ANDROID_KEY: /^[0-9A-F]{30}$/,
  PUSH_IOS_KEY: /^[0-9A-F]{30}$/,
  WALLETCONNECT_PROJECT_ID: /^[0-9a-f]{32}$/i,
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
  return Object.fromEntries(names.map((name) => [name, given[name]])) as ProductionSettings;
}

export function production(settings: ProductionSettings): Deployment {
  const maker = settings.MAKER_DOMAIN;
  const brand = settings.BRAND_DOMAIN;
  return {
    name: 'production',
    services: addressEachService((service) => `https://${service}.${maker}`),
    certificateLinkHosts: {
      testnet: [`testcert.${maker}`],
      mainnet: [`cert.${maker}`],
      zerlintestnet: [`devcert.${maker}`],
      mumbai: [`mumbai.${maker}`],
      polygon: [`polygon.${maker}`],
      quomet: [`quomet.${maker}`],
      marvolt: [`marvolt.${maker}`],
      norelle: [`cert.${brand}`],
    },
    walletConnectWakeUpLink: `https://www.${maker}/wc`,
    makerWebsite: `https://www.${maker}`,
    brandWebsite: `https://www.${brand}`,

    backupSecret: settings.BACKUP_SECRET,
    passphraseSecret: settings.PASSPHRASE_SECRET,
    analytics: { key: settings.ANALYTICS_KEY, host: settings.ANALYTICS_HOST },
    captcha: { v2Key: settings.CAPTCHA_V2_KEY, v3Key: settings.CAPTCHA_V3_KEY },
    errorReportsDsn: settings.ERROR_REPORTS_DSN,
    googleClientId: settings.GOOGLE_CLIENT_ID,
    push: { androidKey: settings.PUSH_ANDROID_KEY, iosKey: settings.PUSH_IOS_KEY },
    walletConnectProjectId: settings.WALLETCONNECT_PROJECT_ID,

    resellerAddress: settings.RESELLER_ADDRESS,
    walletRewardAddress: settings.WALLET_REWARD_ADDRESS,
    brandRewardAddress: settings.BRAND_REWARD_ADDRESS,
  };
}
