import { environment } from '../../../../environments/environment';
import { encryptWithPassphrase } from '../../../core/helpers/passphrase-cipher';
import type { EncryptedBackupPayload } from '../backup-format';
import type { DriveFile, DriveFileList } from './google-drive-api.service';

// A public test vector of BIP-39.
const phrase = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
const address = '0x58A57ed9d8d624cBD12e2C467D34787555bB1b25';
const otherAddress = '0x3061750d3dF69ef7B8d4407CB7f3F879Fd9d2398';
const corruptedId = 'corruptedMnemonicId';

const backup = (id: string, owner: string, date: number): DriveFile => ({
  kind: 'drive#file',
  id,
  name: `backup-${owner}-${date}`,
  mimeType: 'application/json',
});

/** The drive's mock replies in a browser. */
export const GoogleDriveAPIMocks = {
  account: { accessToken: 'string', email: 'string' },
  document: {
    files: [{ kind: 'drive#file', id: 'zerlinId', name: 'zerlin', mimeType: 'application/vnd.google-apps.document' }],
  } as DriveFileList,
  backups: {
    files: [
      backup('firstMnemonicId', address, 1_700_000_000_000),
      backup('otherMnemonicId', otherAddress, 1_710_000_000_000),
      backup(corruptedId, otherAddress, 1_720_000_000_000),
    ],
  } as DriveFileList,

  contentOf(fileId: string): EncryptedBackupPayload {
    const mnemonic = encryptWithPassphrase(phrase, environment.backupSecret);
    const middle = mnemonic.length / 2;
    return { mnemonic: fileId === corruptedId ? mnemonic.slice(0, middle - 5) + mnemonic.slice(middle + 5) : mnemonic };
  },
};
