/*
 * Records an event on a certificate through the store contract, after settling its id and the
 * imprint of its content. An id that is taken or an imprint that can't be resolved fails with its
 * own error, before anything is sent. A failure of the sending itself is rejected as a list of
 * diagnosis records.
 */
import type { EventCreationData } from '../../../../models/event.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { drawFreeId } from '../../../libs/draw-free-id.ts';
import { resolveContentImprint } from '../../resolve-content-imprint.ts';
import type { Services } from '../../service.ts';

/**
 * The answer lies in how the call settles, not in its value: an event that can be read means
 * taken, and any rejection means free.
 */
export const isZerlinEventIdFree = async ({ contracts }: Services<'contracts'>, id: ZerlinTokenId): Promise<boolean> =>
  contracts
    .existing('eventContract')
    .methods.getEvent(id)
    .call()
    .then(
      () => false,
      () => true,
    );

export const generateAvailableZerlinEventId = (services: Services<'contracts' | 'utils'>): Promise<number> =>
  drawFreeId(services.utils.createUID, (id) => isZerlinEventIdFree(services, id));

/** Proposes an event to the certificate's owner. */
export async function createZerlinEvent(
  services: Services<'configuration' | 'contracts' | 'diagnosis' | 'utils'>,
  event: EventCreationData,
) {
  const { configuration, contracts, diagnosis } = services;
  const { zerlinEventId: wanted, certificateId, uri = '' } = event;
  if (wanted && !(await isZerlinEventIdFree(services, wanted))) {
    throw new Error(`Zerlin Event id (${wanted}) is not available`);
  }
  // An id of 0 is falsy: it counts as none given, skips the test above and is replaced by a drawn
  // one.
  const zerlinEventId = wanted || (await generateAvailableZerlinEventId(services));
  const contentImprint = await resolveContentImprint(services, event);
  const { address } = configuration.zerlinConfiguration.brandDataHubReward;
  try {
    const { createEvent } = contracts.storeContract.methods;
    const { receipt } = await createEvent(zerlinEventId, certificateId, contentImprint, uri, address).send();
    return { receipt, contentImprint, zerlinEventId };
  } catch (error) {
    // The checks start only now, after the failure, and run in parallel. This call never resolves,
    // so callers get either the full result or a rejection.
    return diagnosis.rejectWithDiagnosis([diagnosis.isStoreApprove(), diagnosis.isEventCredit()], error);
  }
}
