import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Share } from '@capacitor/share';

export interface SharedLink {
  subject: string;
  message: string;
  url: string;
}

/** The phone's own sheet, from which the user sends something to another app. A browser shows none. */
@Injectable({ providedIn: 'root' })
export class ShareSheet {
  open({ subject, message, url }: SharedLink): void {
    if (!Capacitor.isNativePlatform()) return;
    Share.share({ title: subject, text: message, url }).catch(() => undefined); // closing it counts as a refusal
  }
}
