import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Share } from '@capacitor/share';

export interface SharedLink {
  subject: string;
  message: string;
  url: string;
}

/** The phone's share sheet. Does nothing in a browser. */
@Injectable({ providedIn: 'root' })
export class ShareSheet {
  open({ subject, message, url }: SharedLink): void {
    if (!Capacitor.isNativePlatform()) return;
    // Rejects when the user closes the sheet.
    Share.share({ title: subject, text: message, url }).catch(() => undefined);
  }
}
