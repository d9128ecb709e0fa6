/** What a backup holds, in either cloud. It is never changed: a new backup has a new name. */
export interface EncryptedBackupPayload {
  /** The recovery phrase, as `getEncryptedMnemonic` gives it. */
  mnemonic: string;
}

/** A backup as a cloud lists it. */
export interface BackupEntry {
  /** In iCloud the backup's name; on the drive the file's own id, which tells no address. */
  id: string;
  date: Date;
}

/** The address is compared letter by letter, so it must be the one that the wallet announces. */
export const backupName = (address: string, time: number): string => `backup-${address}-${time}`;

/** Whose backup it is and from when; undefined for what is no backup's name. */
export function readBackupName(name: string): { address: string; date: Date } | undefined {
  const [kind, address, time, ...more] = name.split('-');
  if (kind !== 'backup' || !address || !time || more.length) return undefined;
  return { address, date: new Date(Number(time)) };
}

export const newestFirst = <Entry extends BackupEntry>(backups: readonly Entry[]): Entry[] =>
  backups.toSorted((one, other) => other.date.getTime() - one.date.getTime());
