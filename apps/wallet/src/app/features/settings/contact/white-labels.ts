/** The editions of the wallet, by the `name` of their environment. */
export const WhiteLabelsName = {
  ZERLIN: 'zerlin',
  NORELLE: 'NorelleWallet',
  Ostrel: 'Ostrel Wallet',
  Pelvor: 'Pelvor Wallet',
  KADRIN: 'KadrinWallet',
  VESSOT: 'Vessot Wallet',
  LURANO: 'Lurano Vault',
  TIRENNE: 'tirenne',
} as const;

/** How the tickets of the contact form name each edition. */
export const whiteLabelsMap = new Map<string, string>([
  [WhiteLabelsName.ZERLIN, 'zerlin_wallet'],
  [WhiteLabelsName.NORELLE, 'norelle_beauty_wallet'],
  [WhiteLabelsName.Ostrel, 'ostrel_wallet'],
  [WhiteLabelsName.Pelvor, 'pelvor_wallet'],
  [WhiteLabelsName.KADRIN, 'kadrin_wallet'],
  [WhiteLabelsName.VESSOT, 'vessot_wallet'],
  [WhiteLabelsName.LURANO, 'lurano_wallet'],
  [WhiteLabelsName.TIRENNE, 'tirenne_wallet'],
]);
