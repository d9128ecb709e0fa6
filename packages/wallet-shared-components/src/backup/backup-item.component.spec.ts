import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { BackupItemComponent, type BackupCheck } from './backup-item.component';

const date = new Date(2026, 0, 31, 9, 5, 7).getTime();

it.each<[string, BackupCheck | undefined, string]>([
  ['nothing before the backups are known', undefined, ''],
  ['no check when nobody has looked yet', { isBackedUp: false }, 'Title Warning Button'],
  [
    'the account and the time of the last check',
    { isBackedUp: true, date, email: 'me@home' },
    'Title Warning Description: me@home Backup.lastCheck: Jan 31, 2026, 9:05:07 AM Button',
  ],
])('shows %s', async (_what, lastCheck, text) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en-US' })] });
  const item = TestBed.createComponent(BackupItemComponent);
  item.componentRef.setInput('titleLabel', 'Title');
  item.componentRef.setInput('warningLabel', 'Warning');
  item.componentRef.setInput('descriptionLabel', 'Description');
  item.componentRef.setInput('buttonLabel', 'Button');
  item.componentRef.setInput('lastCheck', lastCheck);
  await item.whenStable();

  const lines = [
    ...(item.nativeElement as HTMLElement).querySelectorAll('app-title-icon, p, .found > div, ion-button'),
  ];
  expect(lines.map((line) => line.textContent.trim().replace(/\s+/g, ' ')).join(' ')).toBe(text);
});
