import { expect, it } from 'vitest';
import { backupName, isBackupName, newestFirst, readBackupName } from './backup-format';

const address = '0x9858EfFD232B4033E47d90003D41EC34EcaEda94';
const name = backupName(address, 1700000000000);

it.each([name, `Copy of ${name}`])('%s tells whose backup it is, letter by letter, and from when', (name) => {
  expect(readBackupName(name)).toEqual({ address, date: new Date(1700000000000) });
});

it('tells the names of backups from others', () => {
  const others = ['backup-0x1', 'backup-0x1-5-6', 'photo-0x1-5', 'backup'];
  expect([name, ...others].filter(isBackupName)).toEqual([name]);
});

it('lists the newest first, and those of one time as they were', () => {
  const entries = [1, 3, 2, 3].map((time, index) => ({ id: `${index}`, date: new Date(time) }));

  expect(newestFirst(entries).map(({ id }) => id)).toEqual(['1', '3', '2', '0']);
});
