import { expect, it } from 'vitest';
import type { EnrichedNotification } from '../enriched-notification';
import { notificationsMapper } from './notifications-mapper';

const message = (network: string, tokenId: string, id: number, isRead: boolean) =>
  ({ network, tokenId, id, isRead }) as EnrichedNotification;

it('groups messages by certificate, whose id may exist on several networks', () => {
  const groups = notificationsMapper([
    message('mainnet', '7', 5, true),
    message('testnet', '7', 4, false),
    message('mainnet', '7', 3, false),
    message('mainnet', '2', 2, true),
    message('mainnet', '7', 1, false),
  ]);

  expect(groups.map(({ items, unreadMessagesCount }) => [items.map(({ id }) => id), unreadMessagesCount])).toEqual([
    [[5, 3, 1], 2],
    [[4], 1],
    [[2], 0],
  ]);
});
