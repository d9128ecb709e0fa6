import type { CertificateDisplay } from '../display/certificate-display';

const labels = new Map([
  ['serialnumber', 'CertificateInfos.serialNumber'],
  ['casenumber', 'CertificateInfos.caseNumber'],
  ['movementnumber', 'CertificateInfos.movementNumber'],
  ['millesimation', 'CertificateInfos.millesimation'],
]);

/** The numbers of the kinds that the wallet knows, each with the translation key of its label. */
export const labelledSerialNumbers = ({ serialNumber }: Pick<CertificateDisplay, 'serialNumber'>) =>
  serialNumber.flatMap(({ type = '', value }) => {
    const label = labels.get(type);
    return label ? { label, value } : [];
  });
