import { withTimeout } from '../../../core/helpers/with-timeout';

/** Milliseconds for which a claim that could be sent still waits to learn whether the product was declared lost. */
const patience = 1000;

/** The product was declared lost or stolen after its passport was read. The message is the key of the warning. */
export class LossWarning extends Error {}

/** Rejects with a `LossWarning` if there is a new notice. One that does not come in time stops no claim. */
export async function warnOfLoss(newNotice: Promise<string | undefined>): Promise<void> {
  const key = await withTimeout(patience, newNotice).catch(() => undefined);
  if (key) throw new LossWarning(key);
}
