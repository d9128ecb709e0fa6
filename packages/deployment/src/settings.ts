const domain = /^[a-z0-9-]+(\.[a-z0-9-]+)+$/;
const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const chainAddress = /^0x[0-9a-f]{40}$/i;
/** Zero or more HTTPS origins, separated by spaces, each written like `URL.origin`. */
const origins = /^(https:\/\/[a-z0-9.-]+(:\d+)?( (?=h)|$))*$/;

/** The settings that a production build of the web edition requires, each with the pattern that it must match. */
export const webSettings = {
  MAKER_DOMAIN: domain,
  BRAND_DOMAIN: domain,
  APP_STORE_ID: /^\d{9,10}$/,
  ANALYTICS_KEY: /^[0-9a-f]{32}$/i,
  ANALYTICS_HOST: domain,
  CHINA_REGISTRATION: /^([\p{L}\d-]{8,30})?$/u,
  ERROR_REPORTS_DSN: /^https:\/\/[0-9a-f]{32}@[^/]+\/\d+$/,
  WALLET_REWARD_ADDRESS: chainAddress,
  BRAND_REWARD_ADDRESS: chainAddress,
} as const;

/** Those of the phone app. */
export const appSettings = {
  ...webSettings,
  BACKUP_SECRET: /^[0-9a-f]{64}$/i,
  PASSPHRASE_SECRET: /^0x[0-9a-f]{64}$/i,
  CAPTCHA_V2_KEY: /^[\w-]{40}$/,
  CAPTCHA_V3_KEY: /^[\w-]{40}$/,
  CUSTODIAL_PARTNER_ORIGINS: origins,
  CONTACT_FORM_ACCOUNT: /^\d+$/,
  CONTACT_FORM_FRENCH: uuid,
  CONTACT_FORM_ENGLISH: uuid,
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
  /** The web-hook of the maker's chat, as `<workspace id>/<hook id>`, and its key. Without them no message is sent. */
  CHAT_HOOK: /^(\w{9}\/\w{9})?$/,
  CHAT_HOOK_KEY: /^([a-z\d]{24})?$/i,
} as const;

export type AppSettings = Record<keyof typeof appSettings, string>;

/** Takes an edition's settings out of `given`. The error names those that are missing or malformed, never their values. */
export function readSettings<Name extends string>(
  patterns: Readonly<Record<Name, RegExp>>,
  given: Record<string, string | undefined>,
): Record<Name, string> {
  const names = Object.keys(patterns) as Name[];
  const wrong = names.filter((name) => !patterns[name].test(given[name] ?? ''));
  if (wrong.length) {
    throw new Error(`These settings of the deployment are missing or malformed: ${wrong.join(', ')}`);
  }
  return Object.fromEntries(names.map((name) => [name, given[name] ?? ''])) as Record<Name, string>;
}
