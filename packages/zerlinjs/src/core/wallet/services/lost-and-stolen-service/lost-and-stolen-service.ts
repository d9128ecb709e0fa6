import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';

/** Whether a product is missing or stolen. The contract says who may set it; networks without that contract fail. */
export class LostAndStolenService extends Service<'contracts'> {
  private get lost() {
    return this.services.contracts.existing('lostContract').methods;
  }

  readonly setMissingStatus = async (id: ZerlinTokenId) => this.lost.setMissingStatus(String(id)).send();

  readonly unsetMissingStatus = async (id: ZerlinTokenId) => this.lost.unsetMissingStatus(String(id)).send();

  readonly setStolenStatus = async (id: ZerlinTokenId) => this.lost.setStolenStatus(String(id)).send();

  readonly unsetStolenStatus = async (id: ZerlinTokenId) => this.lost.unsetStolenStatus(String(id)).send();

  readonly isMissing = async (id: ZerlinTokenId) => this.lost.isMissing(String(id)).call();

  readonly isStolen = async (id: ZerlinTokenId) => this.lost.isStolen(String(id)).call();

  readonly getMissingOrStolenStatus = async (id: ZerlinTokenId) => {
    const [isMissing, isStolen] = await Promise.all([this.isMissing(id), this.isStolen(id)]);
    return { isMissing, isStolen };
  };
}
