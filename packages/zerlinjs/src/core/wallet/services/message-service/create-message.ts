import type { MessageCreationData } from '../../../../models/message.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isUnset } from '../../../libs/addresses.ts';
import { drawFreeId } from '../../../libs/draw-free-id.ts';
import { resolveContentImprint } from '../../resolve-content-imprint.ts';
import type { Services } from '../../service.ts';

export async function isMessageIdFree({ contracts }: Services<'contracts'>, id: ZerlinTokenId): Promise<boolean> {
  const { sender } = await contracts.existing('messageContract').methods.messages(id).call();
  return isUnset(sender);
}

export const generateAvailableMessageId = (services: Services<'contracts' | 'utils'>): Promise<number> =>
  drawFreeId(services.utils.createUID, (id) => isMessageIdFree(services, id));

/** Sends a message's imprint to the chain; the content is stored separately. */
export async function createMessage(
  services: Services<'configuration' | 'contracts' | 'diagnosis' | 'utils'>,
  message: MessageCreationData,
) {
  const { configuration, contracts, diagnosis } = services;
  const { messageId: wanted, certificateId } = message;
  if (wanted && !(await isMessageIdFree(services, wanted))) {
    throw new Error(`Message id (${wanted}) is not available`);
  }
  const messageId = wanted || (await generateAvailableMessageId(services));
  const contentImprint = await resolveContentImprint(services, message);
  const { address } = configuration.zerlinConfiguration.brandDataHubReward;
  try {
    const { createMessage } = contracts.storeContract.methods;
    const { receipt } = await createMessage(messageId, certificateId, contentImprint, address).send();
    return { receipt, contentImprint, messageId };
  } catch (error) {
    const checks = [diagnosis.isStoreApprove(), diagnosis.isMessageCredit(), diagnosis.isWhiteListed(certificateId)];
    return diagnosis.rejectWithDiagnosis(checks, error);
  }
}
