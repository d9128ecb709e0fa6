import { deployment } from '@zerlin/deployment';
import { featureFlipCommonDefautWhitelabel } from '../config/feature-flips';
import { defaultProdEnvironment } from './default';

const { brandWebsite } = deployment;

/**
 * This edition, as phone app and as web page alike. A key that is set here replaces the whole value below it: a
 * record is not merged with the one it replaces.
 */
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
