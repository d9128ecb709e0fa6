import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import type { EnrichedNotification } from '../enriched-notification';
import { NotificationItemComponent } from './notification-item.component';

it.each<[string, Partial<EnrichedNotification>, string]>([
  ['its title', { title: 'Leather &amp; <b>steel</b>', message: 'Come' }, 'Leather & steel'],
  ['its text, as the title is empty', { title: '<p>&nbsp;</p>', message: '<p>Come &amp; see</p>' }, 'Come & see'],
  ['what anybody may have written', { title: '&amp; <b>free</b>', isAuthentic: false }, '&amp; <b>free</b>'],
])('a row shows of a message %s', async (_, message, shown) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const row = TestBed.createComponent(NotificationItemComponent);
  const items = [{ isAuthentic: true, time: '2030-01-01T00:00:00.000Z', ...message } as EnrichedNotification];
  row.componentRef.setInput('notification', { key: '1', items, unreadMessagesCount: 0 });
  await row.whenStable();

  expect((row.nativeElement as HTMLElement).querySelector('.description')!.textContent).toBe(shown);
});
