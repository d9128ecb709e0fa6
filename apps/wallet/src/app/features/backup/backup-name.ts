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
  /** The backup's name, where the `id` is another. */
  name?: string;
}

/** The address is compared letter by letter, so it must be the one that the wallet announces. */
export const backupName = (address: string, time: number): string => `backup-${address}-${time}`;

export const isBackupName = (name: string): boolean => /^backup-[^-]+-[^-]+$/.test(name);

/** Whose backup it is and from when. The drive may have put words before the name of a copy. */
export function readBackupName(name: string): { address?: string; date: Date } {
  const parts = name.split('-');
  return { address: parts[1], date: new Date(Number(parts.at(-1))) };
}

export const newestFirst = <Entry extends BackupEntry>(backups: readonly Entry[]): Entry[] =>
  backups.toSorted((one, other) => other.date.getTime() - one.date.getTime());
