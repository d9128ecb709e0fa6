import { keyOf, type EnrichedNotification } from '../enriched-notification';

/** The messages about one certificate. */
export interface NotificationGroup {
  /** Of the certificate. Ids alone are unique on their own network only. */
  key: string;
  /** The newest first. There is at least one. */
  items: EnrichedNotification[];
  unreadMessagesCount: number;
}

/**
 * Groups messages by certificate. They come newest first, and so do the groups. Where the newest messages came at the
 * same time, the lower certificate id is first.
 */
export function notificationsMapper(notifications: readonly EnrichedNotification[]): NotificationGroup[] {
  const groups = new Map<string, NotificationGroup>();
  for (const notification of notifications) {
    const key = keyOf(notification.network, notification.tokenId);
    const group = groups.get(key) ?? { key, items: [], unreadMessagesCount: 0 };
    group.items.push(notification);
    if (!notification.isRead) group.unreadMessagesCount++;
    groups.set(key, group);
  }
  return [...groups.values()].sort(({ items: [a] }, { items: [b] }) => compareNewest(a!, b!));
}

const compareNewest = (a: EnrichedNotification, b: EnrichedNotification): number =>
  Date.parse(b.time) - Date.parse(a.time) || a.tokenId.localeCompare(b.tokenId, 'en', { numeric: true });
