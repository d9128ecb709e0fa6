import { expect, it } from 'vitest';
import type { EnrichedNotification } from '../enriched-notification';
import { notificationsMapper } from './notifications-mapper';

const message = (network: string, tokenId: string, id: number, isRead: boolean) =>
  ({ network, tokenId, id, isRead, time: `2030-01-01T00:00:0${id}.000Z` }) as EnrichedNotification;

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

it('puts certificates whose newest messages came at the same time in the order of their ids', () => {
  const huge = '9'.repeat(30);
  const groups = notificationsMapper([
    message('mainnet', '3', 6, true),
    ...[`1${huge}`, '10', huge, '9'].map((tokenId) => message('mainnet', tokenId, 5, true)),
    message('mainnet', '9', 4, true),
    message('mainnet', '1', 3, true),
  ]);

  expect(groups.map(({ items }) => items[0]!.tokenId)).toEqual(['3', '9', '10', huge, `1${huge}`, '1']);
});
