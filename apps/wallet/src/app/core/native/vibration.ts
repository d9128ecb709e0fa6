import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Haptics } from '@capacitor/haptics';

/** Makes the phone vibrate. In a browser nothing happens. */
@Injectable({ providedIn: 'root' })
export class VibrationService {
  vibrate(): void {
    this.start(1000);
  }

  /** Two vibrations, the second as the first ends. */
  async vibrateRepeat(): Promise<void> {
    this.start(600);
    await this.delay(600);
    this.start(600);
  }

  delay(ms: number): Promise<void> {
    return new Promise((passed) => setTimeout(passed, ms));
  }

  private start(duration: number): void {
    if (!Capacitor.isNativePlatform()) return;
    Haptics.vibrate({ duration }).catch(() => undefined); // not every phone can vibrate
  }
}
