/** The keys of all values in the secure store and the native store, but for what the SDK keeps there. */
export const storageKeys = {
  onBoardingStatus: 'onBoardingStatus',
  privacyPolicyStatus: 'privacyPolicyStatus',
  mnemonic: 'mnemonic',
  /** Written by the first version of the wallet, and still read. */
  mnemonicV1: 'encryptedKey',
  pinCode: 'pinCode',
  /** A copy of the old PIN while it is being replaced. */
  formerPinCode: 'formerPinCode',
  hasDevTools: 'hasswitchselectinsettings',
  hasBackupStatusKey: 'hasBackupStatusKey',
  autoBackup: 'autoBackup',
  userNetwork: 'userNetwork',
  userChainType: 'userChainType',
  featureFlips: 'featureFlips',
  numberOfAppLaunch: 'numOfAppLaunch',
  /** A copy of the old recovery phrase while it is being replaced. */
  formerMnemonic: 'formerMnemonic',
  /** The key of the proxy wallet, which signs for the user's wallet in the token-gated rooms. */
  roomsProxyKey: 'mivex_proxyWalletPK',
  /** The wallet's address. If it is set, the secure store must hold a recovery phrase. */
  walletAddress: 'walletAddress',
  /** If it is set, the secure store must hold a PIN. Its value tells whether that is being replaced. */
  hasPinCode: 'hasPinCode',
  /** The pending certificates, and the wallet that claimed them: an iPhone can clear the web storage, which has them too. */
  pendingNftsCopy: 'pendingNftsCopy',
  /** The index of the SDK's cache: keys and sizes. */
  certificateCache: 'certificateCache',
  /** The event watcher's cursors, as ISO times. */
  transferFromDate: 'transferFromDate',
  transferToDate: 'transferToDate',
  messageSentDate: 'messageSentDate',
  /** The latest events that the watcher has announced. */
  announcedEvents: 'announcedEvents',
  /** When the newest events happened that the watcher has seen. */
  newestEvents: 'newestEvents',
  /** In the web storage: the certificates that their issuers have promised. */
  pendingNfts: 'pendingNfts',
  /** In the web storage: the address of the wallet that they are for. It stands in for a lost `walletAddress`. */
  pendingNftsWallet: 'pendingNftsWallet',
  /** The certificates that came or left, as far as the indexing API doesn't know it yet. */
  confirmedTransfers: 'confirmedTransfers',
  /** Which issuers the chain has approved, by its last answers. */
  issuerApprovals: 'issuerApprovals',
  /** What the wallet owned when the indexing API last listed it. */
  lastCollection: 'lastCollection',
  /** Like `lastCollection`, for the test networks, to which the lists can be switched. */
  lastTestCollection: 'lastTestCollection',
} as const;

/** What the secure store holds. */
export const secureKeys: readonly string[] = [
  storageKeys.mnemonic,
  storageKeys.mnemonicV1,
  storageKeys.formerMnemonic,
  storageKeys.pinCode,
  storageKeys.formerPinCode,
  storageKeys.onBoardingStatus,
  storageKeys.roomsProxyKey,
];

/** The entries of the native store that tell that a secret must exist. They are removed together with the secrets. */
export const markerKeys: readonly string[] = [storageKeys.hasPinCode, storageKeys.walletAddress];
