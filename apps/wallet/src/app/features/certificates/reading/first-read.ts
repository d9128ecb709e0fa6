import type { CertificateSummary } from '@zerlin/zerlinjs';

/** Milliseconds after which a read is late: it waited for a silent server, which the SDK gives at least 12 s. */
const patience = 10_000;

export interface FirstRead {
  certificate: CertificateSummary;
  /** All parts have an answer. That the brand's server refuses the content is one, too. */
  isComplete: boolean;
  isLate: boolean;
}

/** Tells of a read whether it should be repeated. */
export async function firstRead(reading: Promise<CertificateSummary>): Promise<FirstRead> {
  const since = performance.now(); // on most phones it rests while they sleep, unlike `Date`
  const certificate = await reading;
  const { content, issuer, owner } = certificate;
  const isContentKnown = !!content && (!!content.data || !!content.isRefused || !content.isUnchecked);
  return {
    certificate,
    isComplete: isContentKnown && !!issuer && !!owner,
    isLate: performance.now() - since > patience,
  };
}
