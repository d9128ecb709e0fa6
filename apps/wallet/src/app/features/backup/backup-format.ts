import * as v from 'valibot';

/** The content of a backup, in either cloud. It is never changed: a new backup gets a new name. */
const Payload = v.looseObject({
  /** The recovery phrase, as `getEncryptedMnemonic` returns it. */
  mnemonic: v.string(),
});
export type EncryptedBackupPayload = v.InferOutput<typeof Payload>;

/** Undefined for a damaged backup, or for a document that is no backup. */
export const readPayload = (content: unknown): EncryptedBackupPayload | undefined =>
  v.is(Payload, content) ? content : undefined;

/** A backup as a cloud lists it. */
export interface BackupEntry {
  /** In iCloud the backup's name; on the drive the file id, which does not contain the address. */
  id: string;
  date: Date;
  /** The backup's name, on the drive. */
  name?: string;
  /** In iCloud, where one read gives out all backups. Undefined when the backup is damaged. */
  payload?: EncryptedBackupPayload;
}

/** Addresses are compared case-sensitively, so pass the one that `ZerlinService` publishes. */
export const backupName = (address: string, time: number): string => `backup-${address}-${time}`;

export const isBackupName = (name: string): boolean => /^backup-[^-]+-[^-]+$/.test(name);

/** The address and date in a backup's name. The drive may have prefixed the name with "Copy of". */
export function readBackupName(name: string): { address?: string; date: Date } {
  const parts = name.split('-');
  return { address: parts[1], date: new Date(Number(parts.at(-1))) };
}

/** Whether a backup in iCloud is that of a wallet. */
export const isBackupOf =
  (address: string) =>
  ({ id }: BackupEntry): boolean =>
    readBackupName(id).address === address;

export const newestFirst = <Entry extends BackupEntry>(backups: readonly Entry[]): Entry[] =>
  backups.toSorted((one, other) => other.date.getTime() - one.date.getTime());
