import type { CertificateSummary } from '@zerlin/zerlinjs';
import * as v from 'valibot';

/** Certificates that must not be claimed on the chain: their brand hands them out, or others in their place. */
type Certificate = Pick<CertificateSummary, 'content'>;

const Redirect = v.looseObject({ type: v.literal('authRedirectTo'), url: v.string() });
const DeferredClaim = v.object({ type: v.literal('deferred_claim'), value: v.string() });

function find<Schema extends v.GenericSchema>(schema: Schema, entries: unknown): v.InferOutput<Schema> | undefined {
  return Array.isArray(entries) ? entries.find((entry) => v.is(schema, entry)) : undefined;
}

const redirectIn = ({ content }: Certificate) => find(Redirect, content?.data?.externalContents)?.url;
const serverIn = ({ content }: Certificate) => find(DeferredClaim, content?.data?.['customAttributes'])?.value;

// Only authentic content is followed. Whoever controls the server can write anything else, and would get the passphrase.

/** The address to which a certificate sends its claimers on, if it does. */
export const authRedirectOf = (certificate: Certificate): string | undefined =>
  certificate.content?.isAuthentic ? redirectIn(certificate) : undefined;

/** The issuer's server that transfers a certificate to its claimer, if there is one. */
export const claimServerOf = (certificate: Certificate): string | undefined =>
  certificate.content?.isAuthentic ? serverIn(certificate) : undefined;

/** Whether a certificate seems to redirect, but nobody could check its content. */
export const mayRedirect = (certificate: Certificate): boolean =>
  !!certificate.content?.isUnchecked && redirectIn(certificate) !== undefined;

/**
 * Whether a claim must wait until the content can be checked. On the chain it could take the one certificate by which
 * everybody gets their own.
 */
export const isClaimUnclear = (certificate: Certificate): boolean =>
  mayRedirect(certificate) || (!!certificate.content?.isUnchecked && !!serverIn(certificate));
