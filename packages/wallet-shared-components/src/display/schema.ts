import { deployment } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { textOf } from './entries';

/** Which of the maker's schemas a certificate's content follows. "none" also stands for content that was not read. */
export function schemaOf(certificate?: CertificateSummary): 'i18n' | 'asset' | 'unknown' | 'none' {
  const schema = textOf(certificate?.content?.data?.$schema);
  if (!schema) return 'none';

  for (const address of deployment.trustedSchemas) {
    const isVersion = (digit: string) =>
      schema.includes(`${address}/version${digit}/ZerlinProductCertificate-i18n.json`);
    if ([...'0123456789'].some(isVersion)) return 'i18n';
    if (schema === `${address}/version1/ZerlinAsset.json`) return 'asset';
  }
  return 'unknown';
}
