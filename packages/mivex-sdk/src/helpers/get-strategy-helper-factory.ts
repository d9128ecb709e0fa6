import type { NFTROOM, RoomSection, Strategies } from '../models/index.ts';
import { checkRoom } from './check-room.ts';
import { requiredDefined } from './required.ts';
import { checkFor } from './shared-checks.ts';
import { shorten } from './shorten.ts';

/**
 * Checks a room description and hands out its access rules, as copies with the caller's addresses filled in. A section
 * without a rule of its own has that of the room.
 */
export function getStrategyHelperFactory(room: NFTROOM | undefined, addresses?: readonly string[]) {
  checkRoom(room);

  const forCaller = (strategies: Strategies): Strategies => {
    if (addresses) return strategies.map((group) => group.map((check) => checkFor(addresses, check)));
    console.warn('strategies are return without an address');
    return structuredClone(strategies);
  };

  const sections = room.sections || [];
  const ofSection = (sectionId: string | undefined, rule: 'readStrategies' | 'writeStrategies'): Strategies => {
    if (!sectionId) return forCaller(room.strategies);
    const section = sections.find(({ id }) => id === sectionId);
    requiredDefined(section, `${shorten(sectionId)} does not exist on this nft room`);
    return forCaller(section[rule] || room.strategies);
  };

  return {
    getRoomStrategies: () => forCaller(room.strategies),
    /** The sections, each with the rules of its own that it has. */
    getSections: () => {
      const byId = new Map<string, RoomSection>();
      for (const section of sections) if (!byId.has(section.id)) byId.set(section.id, section);
      return [...byId.values()].map(({ id, readStrategies, writeStrategies }) => ({
        id,
        read: readStrategies ? forCaller(readStrategies) : undefined,
        write: writeStrategies ? forCaller(writeStrategies) : undefined,
      }));
    },
    getSectionReadStrategies: (sectionId?: string) => ofSection(sectionId, 'readStrategies'),
    getSectionWriteStrategies: (sectionId?: string) => ofSection(sectionId, 'writeStrategies'),
  };
}
