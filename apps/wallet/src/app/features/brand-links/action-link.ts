import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { tokenIdOf } from '../certificates/reading/token-id-of';

export interface ActionLink {
  action: string;
  parameters: URLSearchParams;
  /** The certificate on which the action works. Undefined if the link has no id in its place. */
  certificateId?: ZerlinTokenId;
  /** The address to which a `transferFrom` sends it. */
  receiver?: string;
}

export const isActionLink = (url = ''): boolean => /^\s*zerlin:/i.test(url);

/**
 * Reads `zerlin:<action>?<parameters>`, which may also be written `zerlin://…`. The URL parser would take the first
 * part of that action for a host. A link that names no certificate means `tappedId`, on which it stands.
 */
export function parseActionLink(url: string, tappedId: ZerlinTokenId): ActionLink {
  const completed = url.replace('%certificateId%', String(tappedId));
  const [, path = '', query] = /^\s*zerlin:([^?#]*)(?:\?([^#]*))?/i.exec(completed) ?? [];
  const action = path.replace('//', '');
  const parameters = new URLSearchParams(query);
  if (action !== 'transferFrom') {
    return { action, parameters, certificateId: idOf(parameters.get('certificateId') ?? String(tappedId)) };
  }
  const [id = '', receiver] = (parameters.get('params') ?? '').split(',');
  return { action, parameters, certificateId: idOf(id), receiver };
}

const idOf = (text: string): ZerlinTokenId | undefined =>
  /^\d+$/.test(text) ? tokenIdOf(BigInt(text).toString()) : undefined;
