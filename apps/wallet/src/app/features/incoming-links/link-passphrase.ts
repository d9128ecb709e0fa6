import { environment } from '../../../environments/environment';
import { decryptWithPassphrase } from '../../core/helpers/passphrase-cipher';

/** Only a query or a fragment may follow it. Phones can take words behind a link for a part of it, and escape them. */
const encryptedPassphrase = /(^|,)enc:([^,?#]*)(?=[?#]|$)/;
const base64 = /^[\w+/=]*/;

/** Replaces an encrypted passphrase at the end of a link by the passphrase itself. */
export function decryptLink(link: string): string {
  return link.replace(
    encryptedPassphrase,
    (_, comma: string, secret: string) =>
      comma + decryptWithPassphrase(base64.exec(secret)![0], environment.passphraseSecret),
  );
}
