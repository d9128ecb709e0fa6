import { typedValuesOf } from '../display/entries';

const labels = new Map([
  ['serialnumber', 'CertificateInfos.serialNumber'],
  ['casenumber', 'CertificateInfos.caseNumber'],
  ['movementnumber', 'CertificateInfos.movementNumber'],
  ['millesimation', 'CertificateInfos.millesimation'],
  ['vin', 'CertificateInfos.vin'],
]);

/** The numbers of the kinds that the look shows, each with the translation key of its label. */
export const labelledSerialNumbers = (record: { serialNumber?: unknown } = {}, look?: 'redesign') =>
  typedValuesOf(record.serialNumber).flatMap(({ type = '', value }) => {
    const label = type === 'vin' && look !== 'redesign' ? undefined : labels.get(type);
    return label ? { label, value } : [];
  });
