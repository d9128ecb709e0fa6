import { deployment } from '@zerlin/deployment';
import { featureFlipCommonDefautWhitelabel } from '../config/feature-flips';
import { defaultProdEnvironment } from './default';

const { brandWebsite } = deployment;

/** This edition, for both the phone app and the web page. The override is shallow: nested records are not merged. */
export const edition = {
  ...defaultProdEnvironment,
  name: 'NorelleWallet',
  appDisplayName: 'Norelle',
  isBaidu: false,
  features: { waitingIdentity: false, zerlinEvent: true },
  featureFlips: featureFlipCommonDefautWhitelabel(),

  zerlinWebsite: brandWebsite,
  zerlinTwitter: 'norellebeauty',
  zerlinInstagram: 'norellebeauty',
  privacyPoliciesLink: {
    default: `${brandWebsite}/privacy-policy`,
  } as typeof defaultProdEnvironment.privacyPoliciesLink,
  userAgreementsLink: { default: `${brandWebsite}/terms` } as typeof defaultProdEnvironment.userAgreementsLink,
};
