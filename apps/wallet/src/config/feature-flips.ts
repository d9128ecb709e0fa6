export interface FeatureFlipEntry {
  name: string;
  activated: boolean;
  /** Shown beside the switch in the developer tools. */
  description: string;
  /** When given, the flip is on only on a device that matches one of them. */
  platforms?: readonly string[];
}

const flip = (name: string, activated: boolean, description: string): FeatureFlipEntry => ({
  name,
  activated,
  description,
});

export const defaultProdFeatureFlip: readonly FeatureFlipEntry[] = [
  flip('resell', false, 'resell feature'),
  flip('decentralizedMessage', true, 'decentralized message feature'),
  flip('newBackup', true, 'new backup feature'),
  flip('googleBackup', true, 'google backup'),
  flip('callFaucetOnLaunch', true, 'request poa faucet on call'),
  flip('demoPassport', true, 'display demo passport link'),
  flip('blockChainWatcherEventOff', false, 'turn OFF blochain event'),
  flip('deletePassport', false, 'delete a passport'),
  flip('brandsList', false, 'add brand list in tab'),
  flip('fakeLogin', false, 'display fake login'),
  flip('zozid', false, 'display Zozid scan'),
  flip('hideNetworkBanner', false, 'always hide network banner'),
  flip('lost', false, 'lost or stolen feature'),
  flip('walletConnect', true, 'WalletConnect V1 (legacy) support'),
  flip('walletConnectV2', true, 'WalletConnect V2 support'),
  flip('scanFullScreen', true, 'new scan page'),
  flip('monoBrand', false, 'display only one brand'),
  flip('exchange', false, 'exchange'),
  flip('hubspotContact', true, 'Hubspot contact form'),
  flip('newProductDetail', false, 'Redesign product detail'),
  flip('newCollectionsList', false, 'Redesign collections list'),
  flip('newNotificationsPage', false, 'Redesign notifications'),
  flip('landingClaimWithAddress', false, 'Show claim with address form on the landing page'),
  flip('newSettingsPage', false, 'Redesign settings page'),
];

/** The overrides of the white-label editions. */
const whitelabelFeatureFlip: readonly FeatureFlipEntry[] = [
  flip('demoPassport', false, 'display demo passport link'),
  flip('monoBrand', true, 'display only one brand'),
  flip('exchange', false, 'exchange'),
  flip('hubspotContact', false, 'Hubspot contact form'),
  flip('newProductDetail', false, 'Redesign product detail'),
  flip('newCollectionsList', false, 'Redesign collections list'),
  flip('newNotificationsPage', false, 'Redesign notifications'),
  flip('landingClaimWithAddress', false, 'Show claim with address form on the landing page'),
  flip('newSettingsPage', false, 'Redesign settings page'),
];

/** Merges an edition's flips over `defaults`. Of two entries with the same name the first wins. */
export const unionFeatureFlip =
  (defaults: readonly FeatureFlipEntry[]) =>
  (overrides: readonly FeatureFlipEntry[] = []): FeatureFlipEntry[] => {
    const byName = new Map<string, FeatureFlipEntry>();
    for (const entry of [...overrides, ...defaults]) {
      if (!byName.has(entry.name)) byName.set(entry.name, entry);
    }
    return [...byName.values()];
  };

export const featureFlipCommonDefautPROD = unionFeatureFlip(defaultProdFeatureFlip);
export const featureFlipCommonDefautWhitelabel = unionFeatureFlip(featureFlipCommonDefautPROD(whitelabelFeatureFlip));
