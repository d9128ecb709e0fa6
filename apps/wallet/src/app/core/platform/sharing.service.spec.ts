import { TestBed } from '@angular/core/testing';
import { TranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { ShareSheet, type SharedLink } from '../native/share-sheet';
import { SharingService } from './sharing.service';

it('opens one share sheet, as soon as its texts are there', () => {
  const table = new Subject<Record<string, string>>();
  const opened: SharedLink[] = [];
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({
        lang: 'en-US',
        loader: { provide: TranslateLoader, useValue: { getTranslation: () => table } },
      }),
      { provide: ShareSheet, useValue: { open: (link: SharedLink) => opened.push(link) } },
    ],
  });

  TestBed.inject(SharingService).shareLink('Share.subjectProof', 'Share.messageProof', 'link:proof');
  expect(opened).toEqual([]);

  table.next({ 'Share.subjectProof': 'Your bag', 'Share.messageProof': 'It is mine' });
  table.complete();
  expect(opened).toEqual([{ subject: 'Your bag', message: 'It is mine', url: 'link:proof' }]);
});
