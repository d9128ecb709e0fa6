import type { AppDeployment } from './deployment.ts';
import type { AppSettings } from './settings.ts';

// The build of the web edition takes app-only.web.ts in place of this file.

export const appInSandbox = (): AppDeployment => ({
  backupSecret: '5a'.repeat(32),
  passphraseSecret: `0x${'5b'.repeat(32)}`,
  testMnemonicPrivateKey: async () => (await import('./sandbox-custody-key.ts')).sandboxCustodyKey,
  custodialPartnerOrigins: ['https://partner.localhost'],
  captcha: { script: '/sandbox/captcha/api.js', v2Key: 'sandbox-captcha-v2', v3Key: 'sandbox-captcha-v3' },
  contactForm: {
    script: '/sandbox/contact/embed.js',
    accountId: '1',
    frenchFormId: 'sandbox-form-fr',
    englishFormId: 'sandbox-form-en',
  },
  scriptSources: [], // the page's own origin
  imageRecognition: { productId: 'sandbox-product', deviceId: 'sandbox-device' },
  googleClientId: 'sandbox-google-client',
  push: { androidKey: 'sandbox-push-android', iosKey: 'sandbox-push-ios' },
  walletConnectProjectId: '5e'.repeat(16),
  roomChains: {
    contracts: {
      137: '0x088a76F3928AeF03fE717967716bBfD80Fa7AC54',
      80001: '0x088a76F3928AeF03fE717967716bBfD80Fa7AC54',
    },
    nodes: { 137: '/sandbox/node-polygon', 80001: '/sandbox/node-mumbai' },
    checkNodes: {
      77: '/sandbox/node-testnet',
      99: '/sandbox/node-mainnet',
      137: '/sandbox/node-polygon',
      80001: '/sandbox/node-mumbai',
    },
  },
  resellerAddress: `0x${'11'.repeat(20)}`,
  chatHook: { host: '', path: '', apikey: '' },
});

export function appInProduction(settings: AppSettings): AppDeployment {
  const maker = settings.MAKER_DOMAIN;
  const ethereumNode = (chain: string): string =>
    `https://${chain}.${settings.ETHEREUM_NODES_DOMAIN}/v3/${settings.ETHEREUM_NODES_PROJECT}`;
  return {
    backupSecret: settings.BACKUP_SECRET,
    passphraseSecret: settings.PASSPHRASE_SECRET,
    testMnemonicPrivateKey: async () => '',
    custodialPartnerOrigins: (settings.CUSTODIAL_PARTNER_ORIGINS ?? '').split(' ').filter(Boolean),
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
    scriptSources: [
      'https://www.recaptcha.net/recaptcha/',
      'https://www.gstatic.com/recaptcha/',
      'https://www.gstatic.cn/recaptcha/', // in China
      'https://*.hsforms.net',
      'https://*.hsforms.com',
      'https://www.google.com/recaptcha/', // a form can have a captcha of its own
    ],
    imageRecognition: {
      productId: settings.IMAGE_RECOGNITION_PRODUCT,
      deviceId: settings.IMAGE_RECOGNITION_DEVICE,
    },
    googleClientId: settings.GOOGLE_CLIENT_ID,
    push: { androidKey: settings.PUSH_ANDROID_KEY, iosKey: settings.PUSH_IOS_KEY },
    walletConnectProjectId: settings.WALLETCONNECT_PROJECT_ID,
    roomChains: {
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
    },
    resellerAddress: settings.RESELLER_ADDRESS,
    chatHook: { host: 'https://hooks.slack.com', path: settings.CHAT_HOOK, apikey: settings.CHAT_HOOK_KEY },
  };
}
