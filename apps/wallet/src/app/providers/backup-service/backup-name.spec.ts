import { expect, it } from 'vitest';
import { backupName, newestFirst, readBackupName } from './backup-name';

const address = '0x9858EfFD232B4033E47d90003D41EC34EcaEda94';

it('tells whose backup it is, letter by letter, and from when', () => {
  expect(readBackupName(backupName(address, 1700000000000))).toEqual({ address, date: new Date(1700000000000) });
});

it.each(['backup-0x1', 'backup-0x1-5-6', 'photo-0x1-5', 'backup'])('%s is no backup', (name) => {
  expect(readBackupName(name)).toBeUndefined();
});

it('lists the newest first, and those of one time as they were', () => {
  const entries = [1, 3, 2, 3].map((time, index) => ({ id: `${index}`, date: new Date(time) }));

  expect(newestFirst(entries).map(({ id }) => id)).toEqual(['1', '3', '2', '0']);
});
