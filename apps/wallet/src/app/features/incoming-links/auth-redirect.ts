import type { CertificateSummary } from '@zerlin/zerlinjs';
import * as v from 'valibot';

const Redirect = v.looseObject({ type: v.literal('authRedirectTo'), url: v.string() });

/**
 * The address to which a certificate sends its claimers on, if it does. Only authentic content may redirect: anything
 * else can be written by whoever controls the server.
 */
export function authRedirectOf({ content }: CertificateSummary): string | undefined {
  const entries: unknown = content?.isAuthentic && content.data?.externalContents;
  return Array.isArray(entries) ? entries.find((entry) => v.is(Redirect, entry))?.url : undefined;
}
