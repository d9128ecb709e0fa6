import type { NFTROOM, Strategy } from '../models/index.ts';
import { required, requiredDefined, requiredType } from './required.ts';
import { countMembers } from './shared-checks.ts';
import { shorten } from './shorten.ts';

/** Thrown for a room description that can't be used. */
export interface RoomError {
  code: 0 | 1 | 2 | 3 | 4;
  /** What is wrong, for code 3: 1 for no list, 2 for an empty list, 3 for a group that is no list. */
  subCode?: 1 | 2 | 3;
  /** The description. Not for visitors: a stranger can make a server read it from inside its own network. */
  content?: unknown;
  message: string;
}

/** In members of all checks and their `params`: each caller gets a copy of them, and a verdict on each check. */
const mostMembers = 5000;

export function checkRoom(room: unknown): asserts room is NFTROOM {
  const fail = (code: RoomError['code'], message: string, subCode?: RoomError['subCode']): RoomError => ({
    code,
    ...(subCode && { subCode }),
    content: room,
    message,
  });

  let members = 0;
  const checkStrategies = (strategies: unknown, label: string): void => {
    const message = `strategies of ${label} must be defined and must be an array of array [[]].`;
    requiredType(strategies, 'array', fail(3, message, 1));
    const groups = strategies as unknown[];
    required(groups.length > 0, fail(3, message, 2));
    for (const group of groups) {
      requiredType(group, 'array', fail(3, message, 3));
      for (const strategy of group as (Partial<Strategy> | null)[]) {
        requiredDefined(strategy?.name, fail(4, 'Your strategy has no name.'));
        members += countMembers(strategy as Strategy);
        required(members <= mostMembers, fail(4, 'Your strategies have too many members.'));
      }
    }
  };

  requiredDefined(room, fail(0, 'nft must be an object'));
  requiredType(room, 'object', { code: 1, message: 'nft room must be an object' } satisfies RoomError);
  const { strategies, sections } = room as Partial<NFTROOM>;
  requiredDefined(strategies, fail(2, 'nft.strategies must be defined and must be an array of array [[]].'));
  checkStrategies(strategies, 'main');

  if (!sections) return;
  requiredType(sections, 'array', fail(3, 'sections must be an array.', 1));
  for (const { id, readStrategies, writeStrategies } of sections) {
    if (readStrategies) checkStrategies(readStrategies, `${shorten(id)}-readStrategies`);
    if (writeStrategies) checkStrategies(writeStrategies, `${shorten(id)}-writeStrategies`);
  }
}
