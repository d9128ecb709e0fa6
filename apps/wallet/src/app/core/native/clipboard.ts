import { Injectable } from '@angular/core';
import { Clipboard as Plugin } from '@capacitor/clipboard';

@Injectable({ providedIn: 'root' })
export class Clipboard {
  copy(text: string): Promise<void> {
    return Plugin.write({ string: text });
  }
}
