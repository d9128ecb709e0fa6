import type { NFTROOM, Strategies } from '../models/index.ts';
import { checkRoom } from './check-room.ts';
import { requiredDefined } from './required.ts';

/**
 * Checks a room description and hands out its access rules, as copies with the caller's addresses filled in. A section
 * without a rule of its own has that of the room.
 */
export function getStrategyHelperFactory(room: NFTROOM | undefined, addresses?: readonly string[]) {
  checkRoom(room);

  const forCaller = (strategies: Strategies): Strategies => {
    const copy = structuredClone(strategies);
    if (!addresses) {
      console.warn('strategies are return without an address');
      return copy;
    }
    for (const strategy of copy.flat()) strategy.addresses = [...addresses];
    return copy;
  };

  const ofSection = (sectionId: string | undefined, rule: 'readStrategies' | 'writeStrategies'): Strategies => {
    if (!sectionId) return forCaller(room.strategies);
    const section = room.sections?.find(({ id }) => id === sectionId);
    requiredDefined(section, `${sectionId} does not exist on this nft room`);
    return forCaller(section[rule] || room.strategies);
  };

  return {
    getRoomStrategies: () => forCaller(room.strategies),
    getSectionReadStrategies: (sectionId?: string) => ofSection(sectionId, 'readStrategies'),
    getSectionWriteStrategies: (sectionId?: string) => ofSection(sectionId, 'writeStrategies'),
  };
}
