import { environment } from '../../../environments/environment';
import { decryptWithPassphrase } from '../../core/helpers/passphrase-cipher';

/** Only a query or a fragment may follow it. */
const encryptedPassphrase = /(^|,)enc:([^,?#]*)(?=[?#]|$)/;

/** Replaces an encrypted passphrase at the end of a link by the passphrase itself. */
export function decryptLink(link: string): string {
  return link.replace(
    encryptedPassphrase,
    (_, comma: string, secret: string) => comma + decryptWithPassphrase(secret, environment.passphraseSecret),
  );
}
