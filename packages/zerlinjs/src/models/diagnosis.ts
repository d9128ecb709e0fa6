/** One reason why a transaction may have failed, or an answer in the same form. */
export interface DiagnosisRecord {
  /** The tested condition holds; true also for a transaction error that was recognised. */
  isTrue: boolean;
  rawValue?: unknown;
  message: string;
  /** Dotted, such as "credit.certificate". */
  code: string;
}
