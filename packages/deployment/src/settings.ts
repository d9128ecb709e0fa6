import { isAddress } from 'viem';

/** The pattern that a setting must match, and what it asks for in words. An empty text is a missing setting. */
type Rule = readonly [pattern: Pick<RegExp, 'test'>, expected: string];

const domain: Rule = [/^[a-z0-9-]+(\.[a-z0-9-]+)+$/, 'a domain in small letters, such as maker.example'];
const uuid: Rule = [/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i, 'a UUID'];
const chainAddress: Rule = [
  { test: (text) => isAddress(text) },
  '"0x" and 40 hexadecimal digits, in small letters or with the capitals that its checksum asks for',
];
const key32: Rule = [/^[0-9a-f]{32}$/i, '32 hexadecimal digits'];
const captchaKey: Rule = [/^[\w-]{40}$/, '40 letters, digits, "-" and "_"'];
const pushKey: Rule = [/^[0-9A-F]{30}$/, '30 hexadecimal digits in capitals'];
const anyText: Rule = [/^\S+$/, 'a text without spaces'];

/** The settings that a production build of the web edition requires. */
export const webSettings = {
  /** The maker's website is at `www.` before it, and its services at the names in deployment.ts. */
  MAKER_DOMAIN: domain,
  /** The brand whose wallet this is has its website at `www.` before it, and the links to its products at `certificates.`. */
  BRAND_DOMAIN: domain,
  APP_STORE_ID: [/^\d{9,10}$/, '9 or 10 digits'],
  ANALYTICS_KEY: key32,
  ANALYTICS_HOST: domain,
  /** The number that a website in China must show. */
  CHINA_REGISTRATION: [/^([\p{L}\d-]{8,30})?$/u, '8 to 30 letters, digits and "-", or nothing'],
  ERROR_REPORTS_DSN: [/^https:\/\/[0-9a-f]{32}@[^/]+\/\d+$/, 'an address such as https://<32 digits>@<host>/<number>'],
  /** Further addresses of the maker's schemas. Whoever can write a file there can make any text authentic. */
  TRUSTED_SCHEMAS: [
    /^(https:\/\/[a-z0-9.-]+(:\d+)?(\/(?!version\d)[\w.~@+-]+)*( (?=h)|$))*$/,
    'what stands before "/version1/…", beginning with https://, separated by spaces, or nothing',
  ],
  /** The account that the contracts reward when an owner reads a message or answers an event. */
  WALLET_REWARD_ADDRESS: chainAddress,
  /** The account that they reward for a claim, and for what a brand issues, changes or sends. */
  BRAND_REWARD_ADDRESS: chainAddress,
} as const satisfies Record<string, Rule>;

/** The settings that a production build of the phone app requires. */
export const appSettings = {
  ...webSettings,
  BACKUP_SECRET: [/^[0-9a-f]{64}$/i, '64 hexadecimal digits'],
  PASSPHRASE_SECRET: [/^0x[0-9a-f]{64}$/i, '"0x" and 64 hexadecimal digits'],
  CAPTCHA_V2_KEY: captchaKey,
  CAPTCHA_V3_KEY: captchaKey,
  /** The partners' sites to which a link about a wallet in the maker's keeping may lead back. */
  CUSTODIAL_PARTNER_ORIGINS: [
    /^(https:\/\/[a-z0-9.-]+(:\d+)?( (?=h)|$))*$/,
    'origins such as https://partner.example, separated by spaces, or nothing',
  ],
  CONTACT_FORM_ACCOUNT: [/^\d+$/, 'a number'],
  CONTACT_FORM_FRENCH: uuid,
  CONTACT_FORM_ENGLISH: uuid,
  /** The maker's account at the service that recognises a product in a photo. */
  IMAGE_RECOGNITION_PRODUCT: anyText,
  IMAGE_RECOGNITION_DEVICE: anyText,
  GOOGLE_CLIENT_ID: [/^\d+-[a-z0-9]{32}(\.[a-z]+)+$/, 'a number, "-", 32 letters and digits, and a domain'],
  PUSH_ANDROID_KEY: pushKey,
  PUSH_IOS_KEY: pushKey,
  WALLETCONNECT_PROJECT_ID: key32,
  /** The contract on each chain whose tokens are the rooms. */
  POLYGON_ROOM_CONTRACT: chainAddress,
  MUMBAI_ROOM_CONTRACT: chainAddress,
  /** The address at the node provider, with the account's key in its path. */
  ROOMS_NODES: [/^https:\/\/[^\s?#]+[^\s?#/]$/, 'an address that begins with https:// and ends without a slash'],
  /** The node provider of the Ethereum chains, and the project's id there. */
  ETHEREUM_NODES_DOMAIN: domain,
  ETHEREUM_NODES_PROJECT: [/^[0-9a-f]{32}$/, '32 hexadecimal digits in small letters'],
  /** The reseller's account. Whoever resells a product lets it act on the certificate. */
  RESELLER_ADDRESS: chainAddress,
  /** The web-hook of the maker's chat, and its key. Without them no message is sent. */
  CHAT_HOOK: [/^(\w+\/\w+)?$/, '<workspace id>/<hook id>, or nothing'],
  CHAT_HOOK_KEY: [/^([a-z\d]{24})?$/i, '24 letters and digits, or nothing'],
} as const satisfies Record<string, Rule>;

/** What only the Android and iOS projects need. */
export const phoneSettings = {
  /** The key of the deep-link service. */
  BRANCH_KEY: [/^\w+$/, 'letters, digits and "_"'],
  /** Its two hosts for this app. Their links open the app. */
  BRANCH_HOSTS: [
    /^[a-z0-9-]+(\.[a-z0-9-]+)+ [a-z0-9-]+(\.[a-z0-9-]+)+$/,
    'two domains, such as wallet.app.link and wallet-alternate.app.link, separated by a space',
  ],
} as const satisfies Record<string, Rule>;

export type AppSettings = Record<keyof typeof appSettings, string>;

/**
 * What stands in for the settings of features that this edition has switched off: the contact form, photo recognition, and
 * resale. Only servers check who may enter a room. Who switches one of these on must also take its lines out here.
 */
export const unusedSettings: Partial<AppSettings> = {
  CONTACT_FORM_ACCOUNT: '0',
  CONTACT_FORM_FRENCH: '00000000-0000-0000-0000-000000000000',
  CONTACT_FORM_ENGLISH: '00000000-0000-0000-0000-000000000000',
  IMAGE_RECOGNITION_PRODUCT: 'none',
  IMAGE_RECOGNITION_DEVICE: 'none',
  RESELLER_ADDRESS: `0x${'0'.repeat(40)}`,
  POLYGON_ROOM_CONTRACT: `0x${'0'.repeat(40)}`,
  MUMBAI_ROOM_CONTRACT: `0x${'0'.repeat(40)}`,
  ROOMS_NODES: 'https://none.invalid',
  ETHEREUM_NODES_DOMAIN: 'none.invalid',
  ETHEREUM_NODES_PROJECT: '0'.repeat(32),
};

/**
 * Takes settings out of `given`. The error names each that is missing or mistyped and what it should be, and those of
 * the `written` names that are unknown, but no value.
 */
export function readSettings<Name extends string>(
  rules: Readonly<Record<Name, Rule>>,
  given: Record<string, string | undefined>,
  written: readonly string[] = [],
): Record<Name, string> {
  const names = Object.keys(rules) as Name[];
  const faults = names.flatMap((name) => {
    const [pattern, expected] = rules[name];
    return pattern.test(given[name] ?? '') ? [] : `${name} is ${given[name] ? 'mistyped' : 'missing'}: ${expected}`;
  });
  if (given['MAKER_DOMAIN'] && given['MAKER_DOMAIN'] === given['BRAND_DOMAIN'])
    faults.push('BRAND_DOMAIN is the same as MAKER_DOMAIN: links to products of the main network would open nothing');
  faults.push(...written.filter((name) => !(name in rules)).map((name) => `${name} is unknown`));
  if (faults.length) throw new Error(['The deployment can’t be built with these settings.', ...faults].join('\n  '));
  return Object.fromEntries(names.map((name) => [name, given[name] ?? ''])) as Record<Name, string>;
}
