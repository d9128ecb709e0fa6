import type { AppDeployment } from './deployment.ts';
import type { AppSettings } from './settings.ts';

/** The app's code that is left in the web edition's bundle reads these members, but is never asked to use them. */
const nothing: AppDeployment = {
  backupSecret: '',
  passphraseSecret: '',
  testMnemonicPrivateKey: async () => '',
  custodialPartnerOrigins: [],
  captcha: { script: '', v2Key: '', v3Key: '' },
  contactForm: { script: '', accountId: '', frenchFormId: '', englishFormId: '' },
  scriptSources: [],
  imageRecognition: { productId: '', deviceId: '' },
  googleClientId: '',
  push: { androidKey: '', iosKey: '' },
  walletConnectProjectId: '',
  roomChains: { contracts: { 137: '', 80001: '' }, nodes: { 137: '', 80001: '' }, checkNodes: {} },
  resellerAddress: '',
  chatHook: { host: '', path: '', apikey: '' },
};

export const appInSandbox = (): AppDeployment => nothing;
export const appInProduction = (_: AppSettings): AppDeployment => nothing;
