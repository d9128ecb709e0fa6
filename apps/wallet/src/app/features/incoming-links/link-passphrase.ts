import { environment } from '../../../environments/environment';
import { decryptWithPassphrase } from '../../core/helpers/passphrase-cipher';

const mark = 'enc:';

/** Replaces an encrypted passphrase at the end of a link by the passphrase itself. */
export function decryptLink(link: string): string {
  const fields = link.split(',');
  const last = fields.pop()!;
  if (!last.startsWith(mark)) return link;
  return [...fields, decryptWithPassphrase(last.slice(mark.length), environment.passphraseSecret)].join(',');
}
