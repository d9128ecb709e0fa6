/** Under which key each value is stored, in the secure store or in the native one. */
export const storageKeys = {
  onBoardingStatus: 'onBoardingStatus',
  privacyPolicyStatus: 'privacyPolicyStatus',
  mnemonic: 'mnemonic',
  /** Written by the first version of the wallet, and still read. */
  mnemonicV1: 'encryptedKey',
  pinCode: 'pinCode',
  hasDevTools: 'hasswitchselectinsettings',
  hasBackupStatusKey: 'hasBackupStatusKey',
  autoBackup: 'autoBackup',
  userNetwork: 'userNetwork',
  userChainType: 'userChainType',
  featureFlips: 'featureFlips',
  numberOfAppLaunch: 'numOfAppLaunch',
  hasBackup: 'hasBackup',
  /** The recovery phrase that another one is taking the place of. */
  formerMnemonic: 'formerMnemonic',
  /** Whose recovery phrase the secure store must hold. */
  walletAddress: 'walletAddress',
  /** What the certificate SDK has in the native store, and how much. */
  certificateCache: 'certificateCache',
} as const;
