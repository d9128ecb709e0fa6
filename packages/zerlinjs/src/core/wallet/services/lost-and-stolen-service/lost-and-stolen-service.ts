import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';

/** Missing and stolen flags. The contract checks who may set them; calls fail on networks without it. */
export class LostAndStolenService extends Service<'contracts' | 'ownChanges'> {
  private get lost() {
    return this.services.contracts.existing('lostContract').methods;
  }

  readonly setMissingStatus = async (id: ZerlinTokenId) =>
    this.services.ownChanges.send(this.lost.setMissingStatus(String(id)), this.lost.isMissing(String(id)), true);

  readonly unsetMissingStatus = async (id: ZerlinTokenId) =>
    this.services.ownChanges.send(this.lost.unsetMissingStatus(String(id)), this.lost.isMissing(String(id)), false);

  readonly setStolenStatus = async (id: ZerlinTokenId) => this.lost.setStolenStatus(String(id)).send();

  readonly unsetStolenStatus = async (id: ZerlinTokenId) => this.lost.unsetStolenStatus(String(id)).send();

  readonly isMissing = async (id: ZerlinTokenId) => this.lost.isMissing(String(id)).call();

  readonly isStolen = async (id: ZerlinTokenId) => this.lost.isStolen(String(id)).call();

  readonly getMissingOrStolenStatus = async (id: ZerlinTokenId) => {
    const [isMissing, isStolen] = await Promise.all([this.isMissing(id), this.isStolen(id)]);
    return { isMissing, isStolen };
  };
}
