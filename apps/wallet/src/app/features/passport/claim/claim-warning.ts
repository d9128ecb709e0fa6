import { withTimeout } from '@zerlin/zerlinjs/promise';
import { isClaimUnclear } from '../../certificates/promised/claim-detour';
import { recheckTimeout } from '../../certificates/reading/read-timeout';
import type { PassportService } from '../passport.service';

/** Milliseconds for which a claim that could be sent still waits to learn whether the product was declared lost. */
const noticeTimeout = 1000;

/** Why a claim was not sent. The message is the key of what the user is told. */
export class ClaimWarning extends Error {}

/**
 * Rejects with a `ClaimWarning` if the product was declared lost or stolen after its passport was read. A notice that
 * does not come in time stops no claim.
 */
export async function warnOfLoss(newNotice: Promise<string | undefined>): Promise<void> {
  const key = await withTimeout(noticeTimeout, newNotice).catch(() => undefined);
  if (key) throw new ClaimWarning(key);
}

/** Rejects with a `ClaimWarning` if another read can't tell either how the certificate is to be claimed. */
export async function warnIfUnclear(passport: PassportService): Promise<void> {
  const isUnclear = () => isClaimUnclear(passport.certificate()!);
  if (!isUnclear()) return;
  await withTimeout(recheckTimeout, passport.fetchCertificate()).catch(() => undefined);
  if (isUnclear()) throw new ClaimWarning('Scan.notChecked');
}
