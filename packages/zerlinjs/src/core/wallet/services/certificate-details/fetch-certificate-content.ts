import type { CertificateContentSummary } from '../../../../models/certificate.ts';
import type { ContractHandles, ReadMethod } from '../../../../models/contracts.ts';
import type { ContentDocument, OrderedEntry } from '../../../../models/documents.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { deepFreeze } from '../../../libs/helpers.ts';
import { isSchemai18n, replaceLanguageContentWithFavUserLanguage } from '../../../libs/i18n-schema-language-manager.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import type { Services } from '../../service.ts';
import type { CertificateParameters } from './certificate-details.ts';
import { getContent } from './get-content.ts';

/** A certificate's content without its parents', with all translations. */
export type OwnContent = Omit<CertificateContentSummary, 'isRawAuthentic' | 'parents'>;

/** Reads a certificate's content and checks it against the on-chain imprint. */
export async function fetchCertificateContent(
  services: Services<'contracts' | 'authentification' | 'details' | 'authenticity' | 'cache'>,
  parameters: CertificateParameters,
): Promise<OwnContent> {
  const { contracts, authentification, authenticity } = services;
  const { certificateId, query } = parameters;
  const certificateURI = deferRejection(contracts.smartAssetContract.methods.tokenURI(String(certificateId)).call());
  const registered = deferRejection(imprintOf(contracts, certificateId).call());

  const read = {
    certificateId,
    query,
    certificateURI,
    authentification: deferRejection(
      authentification.generateAuthentificationHeader(certificateId, credentialOf(parameters)),
    ),
  };
  const content = await getContent(services, read, check);
  // Fails for a certificate that does not exist, whatever the server says.
  await Promise.all([certificateURI, registered]);
  return content;

  async function check(document?: ContentDocument): Promise<OwnContent> {
    if (!document) return { imprint: undefined, data: undefined, isAuthentic: false, raw: undefined };
    const imprint = await registered;
    const { data, ...checks } = await authenticity.verify(document, imprint);
    const raw = deepFreeze(structuredClone(document));
    return { imprint, data: translateAndSort(data), ...checks, raw };
  }
}

/** What a certificate's content is read with: a passphrase or an access token. It is empty for the wallet's own key. */
export const credentialOf = ({ passphrase, query }: CertificateParameters): string =>
  passphrase ?? query?.advanced?.zerlinProofToken ?? '';

export function imprintOf(
  { smartAssetContract, updateSmartAssetContract }: ContractHandles,
  certificateId: ZerlinTokenId,
): ReadMethod<string> {
  return updateSmartAssetContract
    ? updateSmartAssetContract.methods.getImprint(String(certificateId))
    : smartAssetContract.methods.tokenImprint(String(certificateId));
}

/** In the languages that the query names. Callers rely on the order of the members. */
export const summaryOf = (
  { imprint, data, ...checks }: OwnContent,
  query?: ConsolidatedCertificateRequest,
): CertificateContentSummary => ({
  imprint,
  data: data && translateAndSort(data, query),
  isRawAuthentic: checks.isAuthentic,
  ...checks,
});

export function translateAndSort(content: ContentDocument, query?: ConsolidatedCertificateRequest): ContentDocument {
  const languages = query?.advanced?.languages;
  const data =
    languages && isSchemai18n(content) ? replaceLanguageContentWithFavUserLanguage(content, languages) : content;
  data.externalContents?.sort(byOrder);
  data.medias?.sort(byOrder);
  return data;
}

const byOrder = (left: OrderedEntry, right: OrderedEntry): number => left.order! - right.order!;
