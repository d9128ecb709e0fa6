import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { forkJoin, type Observable } from 'rxjs';
import { ShareSheet } from '../native/share-sheet';

/** Sends links to other apps. */
@Injectable({ providedIn: 'root' })
export class SharingService {
  private readonly translate = inject(TranslateService);
  private readonly sheet = inject(ShareSheet);

  /** `subject` and `message` are translation keys. */
  shareLink(subject: string, message: string, url: string): void {
    forkJoin({
      subject: this.translate.get(subject) as Observable<string>,
      message: this.translate.get(message) as Observable<string>,
    }).subscribe((texts) => this.sheet.open({ ...texts, url }));
  }
}
