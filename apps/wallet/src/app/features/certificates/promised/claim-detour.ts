import type { CertificateSummary } from '@zerlin/zerlinjs';
import * as v from 'valibot';

// Some certificates must not be claimed on the chain: their brand transfers them, or hands out others in their place.
// Only authentic content is followed there. Whoever controls its server can write any other, and would get the passphrase.

type Certificate = Pick<CertificateSummary, 'content'>;

const Redirect = v.looseObject({ type: v.literal('authRedirectTo'), url: v.string() });
const DeferredClaim = v.object({ type: v.literal('deferred_claim'), value: v.string() });

function find<Schema extends v.GenericSchema>(schema: Schema, entries: unknown): v.InferOutput<Schema> | undefined {
  return Array.isArray(entries) ? entries.find((entry) => v.is(schema, entry)) : undefined;
}

const redirectIn = ({ content }: Certificate) => find(Redirect, content?.data?.externalContents)?.url;
const serverIn = ({ content }: Certificate) => find(DeferredClaim, content?.data?.['customAttributes'])?.value;

/** The address to which a certificate sends its claimers on, if it does. */
export const authRedirectOf = (certificate: Certificate): string | undefined =>
  certificate.content?.isAuthentic ? redirectIn(certificate) : undefined;

/** The issuer's server that transfers a certificate to its claimer, if there is one. */
export const claimServerOf = (certificate: Certificate): string | undefined =>
  certificate.content?.isAuthentic ? serverIn(certificate) : undefined;

/** Whether a certificate names a redirect, but nobody could check its content. */
export const mayRedirect = (certificate: Certificate): boolean =>
  !!certificate.content?.isUnchecked && redirectIn(certificate) !== undefined;

/**
 * Whether a claim must wait until the content can be checked. On the chain it could take the one certificate by which
 * everybody gets their own.
 */
export const isClaimUnclear = (certificate: Certificate): boolean =>
  mayRedirect(certificate) || (!!certificate.content?.isUnchecked && !!serverIn(certificate));
