import { isRecord } from '@zerlin/zerlinjs/kit';
import { textOfBytes } from './readable-text';

/** The warnings by the member of the signed text that names what can be read. */
const warnings = {
  certificateId: 'WalletConnect.signMessage.opensProduct',
  messageId: 'WalletConnect.signMessage.opensMessage',
};

/**
 * What a signature of the message lets anybody read at the brands' servers, as translation keys. By such JSON texts, the
 * SDK reads what is only for the owner. It also writes the time into them, but a server may ignore that.
 */
export function openedContent(message: string): string[] {
  try {
    const request: unknown = JSON.parse(textOfBytes(message));
    if (!isRecord(request)) return [];
    return Object.entries(warnings).flatMap(([member, warning]) => (Object.hasOwn(request, member) ? warning : []));
  } catch {
    return [];
  }
}
