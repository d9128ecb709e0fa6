import { deployment } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { textOf } from './entries';

/** Which of the maker's schemas a certificate's content follows. "none" also stands for content that was not read. */
export function schemaOf(certificate?: CertificateSummary): 'i18n' | 'asset' | 'unknown' | 'none' {
  const schema = textOf(certificate?.content?.data?.$schema);
  if (!schema) return 'none';

  const { schemas } = deployment.services;
  const isVersion = (digit: string) => schema.includes(`${schemas}/version${digit}/ZerlinProductCertificate-i18n.json`);
  if ([...'0123456789'].some(isVersion)) return 'i18n';
  return schema === `${schemas}/version1/ZerlinAsset.json` ? 'asset' : 'unknown';
}
