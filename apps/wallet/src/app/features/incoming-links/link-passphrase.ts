import { environment } from '../../../environments/environment';
import { decryptWithPassphrase } from '../../core/helpers/passphrase-cipher';
import { withoutWordsBehind } from '../../core/platform/certificate-route';

/** Only a query or a fragment may follow it. */
const encryptedPassphrase = /(^|,)enc:([^,?#]*)(?=[?#]|$)/;

/** Replaces an encrypted passphrase at the end of a link by the passphrase itself. */
export function decryptLink(link: string): string {
  return link.replace(
    encryptedPassphrase,
    (_, comma: string, secret: string) =>
      comma + decryptWithPassphrase(withoutWordsBehind(secret), environment.passphraseSecret),
  );
}
