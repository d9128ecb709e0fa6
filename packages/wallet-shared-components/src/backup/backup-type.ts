/** Where a backup of the recovery phrase is: in the cloud, or written down by its owner. */
export const backupTypeEnum = { google: 'google', icloud: 'icloud', manual: 'manual' } as const;
