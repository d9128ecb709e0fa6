import type { Address } from 'viem';

export type Right = 'canJoinRoom' | 'canReadSection' | 'canWriteSection';

// The servers of the rooms use the rooms SDK, and a test that asks them stubs the global fetch with `sandbox.fetch`.

/** Throws the reason if the wallet may not do this. */
export async function requireRight(
  right: Right,
  { roomId, sectionId = '' }: { roomId: string; sectionId?: string },
  address: Address,
): Promise<void> {
  const { utils } = await import('@zerlin/mivex-sdk');
  const { isAuthorized, strategies } = await utils.rightService[right]({ roomId, sectionId, address });
  if (!isAuthorized) throw new Error(strategies.flat().find((strategy) => !strategy.isAuthorized)!.message);
}

export async function describeRoom(roomId: string): Promise<unknown> {
  const { utils } = await import('@zerlin/mivex-sdk');
  return utils.fetchRoomService.fetchRoom(roomId);
}
