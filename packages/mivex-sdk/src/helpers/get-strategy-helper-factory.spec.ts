import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NFTROOM } from '../models/index.ts';
import { getStrategyHelperFactory } from './get-strategy-helper-factory.ts';

const check = { name: 'erc-20-balance-of', params: {} };
const rule = [[check]];
const room = (members: object): NFTROOM => ({ strategies: rule, ...members }) as NFTROOM;

describe('The access rules of a room', () => {
  beforeEach(() => {
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
  });
  afterEach(() => vi.restoreAllMocks());

  it.each<[string, unknown, object]>([
    ['nothing', null, { code: 0 }],
    ['a text', 'room', { code: 1 }],
    ['a list', [], { code: 2 }],
    ['no rule', { strategies: null }, { code: 2 }],
    ['an empty rule', room({ strategies: [] }), { code: 3, subCode: 2, message: expect.stringContaining(' main ') }],
    ['a rule without groups', room({ strategies: [check] }), { code: 3, subCode: 3 }],
    ['a check without a name', room({ strategies: [[check, { params: {} }]] }), { code: 4 }],
    [
      'more members in its checks than a server can copy for each visitor',
      room({
        strategies: [[{ ...check, params: Object.fromEntries(Array.from({ length: 5000 }, (_, id) => [id, id])) }]],
      }),
      { code: 4, message: expect.stringContaining('too many') },
    ],
    ['sections that are no list', room({ sections: { id: 'a' } }), { code: 3 }],
    [
      'an empty rule of a section',
      room({ sections: [{ id: 'a' }, { id: 'b', writeStrategies: [] }] }),
      { code: 3, subCode: 2, message: expect.stringContaining(' b-writeStrategies ') },
    ],
  ])('are refused when the description is or has %s', (_what, description, error) => {
    let thrown: unknown;
    try {
      getStrategyHelperFactory(description as NFTROOM);
    } catch (record) {
      thrown = record;
    }
    expect(thrown).toMatchObject(error);
    const [[, logged]] = vi.mocked(console.error).mock.calls as [[string, object]];
    expect(logged).not.toHaveProperty('content.strategies'); // a stranger's description could fill the log
  });

  it('come with the caller’s addresses, and leave the description as it was', () => {
    const description = room({ strategies: [[], [{ ...check, addresses: ['0xforged'] }]] });
    const before = structuredClone(description);

    const [, [copy]] = getStrategyHelperFactory(description, ['0xme']).getRoomStrategies() as [unknown, [typeof check]];

    expect(copy).toEqual({ ...check, addresses: ['0xme'] });
    expect(description).toEqual(before);
  });

  it('are those of the room for a section that has none of its own', () => {
    const own = [[{ name: 'owner-of' }]];
    const helper = getStrategyHelperFactory(room({ sections: [{ id: 'hall', readStrategies: own }] }));

    expect(helper.getSectionReadStrategies('hall')).toEqual(own);
    expect(helper.getSectionWriteStrategies('hall')).toEqual(rule);
    expect(() => helper.getSectionReadStrategies('attic')).toThrow('attic does not exist on this nft room');
  });
});
