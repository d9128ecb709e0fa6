/*
 * Turns a failed transaction into a list of records that tell why it failed. A known node error
 * answers alone; otherwise the checks are awaited and those that don't hold are returned, or a
 * single unknown record if all of them hold. The checks are methods that read the chain through
 * the other services and give a record whether or not their condition holds. Callers start the
 * ones that suit their transaction and pass the promises to `diagnosis` or `rejectWithDiagnosis`.
 */
import type { CreditType } from '../../../../models/credit.ts';
import type { DiagnosisRecord } from '../../../../models/diagnosis.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { askAhead } from '../../../libs/promise/ask-ahead.ts';
import { Service } from '../../service.ts';
import {
  getErrorMessage,
  isAlreadyKnown,
  isAlreadyTxWithSameNonce,
  isErrorInstance,
  isNonceTooLow,
  tryFindErrorFromErrorPayload,
} from './transaction-error.ts';

type Check = DiagnosisRecord | Promise<DiagnosisRecord>;

/** Explains a failed transaction: by a known node error, or by the preconditions that are not met. */
export class DiagnosisService extends Service<
  'contracts' | 'configuration' | 'balances' | 'wallet' | 'certificateUtils'
> {
  readonly isErrorInstance = isErrorInstance;
  readonly getErrorMessage = getErrorMessage;
  readonly isAlreadyKnown = isAlreadyKnown;
  readonly isAlreadyTxWithSameNonce = isAlreadyTxWithSameNonce;
  readonly isNonceTooLow = isNonceTooLow;
  readonly tryFindErrorFromErrorPayload = tryFindErrorFromErrorPayload;

  /** `checks` are promises that the caller has already started, so they run in parallel. */
  readonly diagnosis = async (checks?: readonly Check[], rawError?: unknown): Promise<DiagnosisRecord[]> => {
    const transactionError = tryFindErrorFromErrorPayload(rawError);
    if (transactionError) {
      // The checks are no longer awaited, so prevent unhandled rejections.
      checks?.forEach((check) => void Promise.resolve(check).catch(() => undefined));
      return [transactionError];
    }
    // Only a missing list starts the default checks; an empty one stays empty and leads to the
    // unknown record. If a check rejects, the whole diagnosis rejects with that error.
    const records = await Promise.all((checks ?? this.usualChecks()).map(async (check) => check));
    // Keeps the order of the checks, and duplicates: [met, unmet, unmet] gives the last two. The
    // result is never empty, as the unknown record stands in when nothing is left.
    const reasons = records.filter(({ isTrue }) => !isTrue);
    return reasons.length ? reasons : [unknownError(rawError)];
  };

  /**
   * Rejects with the array of records, not with an `Error`, so a `catch` has to read a list. If a
   * check itself rejects, its error comes through instead.
   */
  readonly rejectWithDiagnosis = async (checks: readonly Check[], rawError: unknown): Promise<never> =>
    this.rejectWith(await this.diagnosis(checks, rawError));

  readonly rejectWith = (reasons: DiagnosisRecord[]): Promise<never> => Promise.reject(reasons);

  /**
   * As in the other checks, `message` describes the unmet condition and is present even when
   * `isTrue` is true, so read `isTrue` first.
   */
  readonly isStoreApprove = async (): Promise<DiagnosisRecord> => {
    const { contracts, wallet, configuration } = this.services;
    const { address: store = '' } = configuration.zerlinConfiguration.store!;
    const rawValue = await contracts.zelkContract.methods.allowance(wallet.address, store).call();
    const message = 'You should approveStore on zelk smart contract';
    // The allowance is compared as text: any amount other than '0' counts as approved, however
    // small.
    return { isTrue: rawValue !== '0', rawValue, message, code: 'approve.store' };
  };

  readonly isUpdateCertificateCredit = async () => this.hasCredit('update');

  readonly isCertificateCredit = async () => this.hasCredit('certificate');

  readonly isEventCredit = async () => this.hasCredit('event');

  readonly isMessageCredit = async () => this.hasCredit('message');

  readonly isZelkCredit = async () =>
    isAboveZero(
      await this.services.balances.balanceOfZelk(),
      'credit.zelk',
      'Your zelk credit credit should be higher than 0',
    );

  readonly isPOACredit = async () =>
    isAboveZero(
      await this.services.balances.balanceOfPoa(),
      'credit.POA',
      'You poa credit credit should be higher than 0',
    );

  readonly isCertificateIdExist = async (certificateId: ZerlinTokenId): Promise<DiagnosisRecord> => {
    const isTrue = await this.services.certificateUtils.canCreateCertificateWithCertificateId(certificateId);
    const message = 'This certificate id already exist and you have not reserved it';
    return { isTrue, rawValue: isTrue, message, code: 'certificate.id' };
  };

  readonly isWhiteListed = async (certificateId: ZerlinTokenId): Promise<DiagnosisRecord> => {
    const { contracts, wallet } = this.services;
    const isTrue = await contracts.whitelistContract.methods.isWhitelisted(certificateId, wallet.address).call();
    return { isTrue, rawValue: isTrue, message: 'This address is not whitelisted', code: 'message.whitelist' };
  };

  /**
   * Must stay above `claimCheck`: fields are initialised from top to bottom, and that one takes
   * this function while the instance is being built.
   */
  readonly isRequestable = async (certificateId: ZerlinTokenId, passphrase: string): Promise<DiagnosisRecord> =>
    this.services.certificateUtils.isCertificateOwnershipRequestable(certificateId, passphrase);

  /** The first question of a claim, which can be asked ahead. */
  readonly claimCheck = askAhead(this.isRequestable);

  /**
   * A function and not a ready list, so that the five reads start afresh on each call and only
   * when the caller gave no checks. `Promise.all` keeps this order in the result.
   */
  private readonly usualChecks = (): Check[] => [
    this.isStoreApprove(),
    this.isZelkCredit(),
    this.isPOACredit(),
    this.isEventCredit(),
    this.isCertificateCredit(),
  ];

  /**
   * The type ends up in the record: 'event' gives the code 'credit.event'. This is a prototype
   * method, which would lose `this` if taken off the instance, unlike the arrow fields that call
   * it.
   */
  private async hasCredit(type: CreditType): Promise<DiagnosisRecord> {
    const balance = await this.services.balances.balanceOfCredit(type);
    return isAboveZero(balance, `credit.${type}`, `${type} credit should be higher than 0`);
  }
}

/**
 * `BigInt` reads the whole decimal text, where `Number` would round large balances. '0' gives
 * false and '1' gives true; text that is not an integer throws, which makes the calling check
 * reject.
 */
const isAboveZero = (rawValue: string, code: string, message: string): DiagnosisRecord => ({
  isTrue: BigInt(rawValue) > 0n,
  rawValue,
  message,
  code,
});

function unknownError(rawError: unknown): DiagnosisRecord {
  // An error's own `message` is not enumerable, so plain `JSON.stringify(new Error('x'))` gives
  // '{}'. With this replacer it gives '{"message":"x"}', also for errors nested inside other
  // objects.
  const withMessages = (_: string, value: unknown) =>
    value instanceof Error ? { ...value, message: value.message } : value;
  // Text is kept without added quotes. An undefined error stays undefined, and the record then
  // gets no `rawValue` key.
  const rawValue = typeof rawError === 'string' ? rawError : JSON.stringify(rawError, withMessages);
  const record = { isTrue: false, message: 'An unknown error occured. Please try again later', code: 'error.unknown' };
  return rawValue === undefined ? record : { ...record, rawValue };
}
