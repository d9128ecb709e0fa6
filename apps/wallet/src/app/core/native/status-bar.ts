import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { StatusBar, Style } from '@capacitor/status-bar';

export interface StatusBarLook {
  text: 'light' | 'dark';
  /** Absent for a transparent bar. */
  background?: string;
}

/** The phone's status bar. Does nothing in a browser. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneStatusBar() : new NoStatusBar()),
})
export abstract class NativeStatusBar {
  abstract show(look: StatusBarLook): void;
}

/**
 * On iPhones and newer Androids the page extends under the bar and the bar's colour is ignored, so a DOM element behind
 * the bar provides the colour.
 */
class PhoneStatusBar extends NativeStatusBar {
  private readonly document = inject(DOCUMENT);
  private strip?: HTMLElement;

  show({ text, background }: StatusBarLook): void {
    this.strip ??= this.addStrip();
    // A page that slides out takes its dark header along, so the colour of the next one waits for that.
    this.strip.style.transition = background ? 'background 0.2s 0.3s' : 'none';
    this.strip.style.background = background ?? 'transparent';
    // Above the pages but below overlays. A dark bar goes above overlays too, or its light text would vanish on them.
    this.strip.style.zIndex = background && text === 'light' ? '60000' : '1000';
    const calls = [StatusBar.setStyle({ style: text === 'light' ? Style.Dark : Style.Light })];
    if (Capacitor.getPlatform() === 'android' && background) {
      calls.push(StatusBar.setOverlaysWebView({ overlay: false }), StatusBar.setBackgroundColor({ color: background }));
    }
    Promise.all(calls).catch(() => undefined); // cosmetic, so a failure is ignored
  }

  private addStrip(): HTMLElement {
    const strip = this.document.createElement('div');
    strip.className = 'status-bar-strip';
    Object.assign(strip.style, {
      position: 'fixed',
      inset: '0 0 auto',
      height: 'var(--ion-safe-area-top)',
      pointerEvents: 'none',
    });
    this.document.querySelector('ion-app')!.append(strip);
    return strip;
  }
}

class NoStatusBar extends NativeStatusBar {
  show(): void {
    // A browser has no status bar.
  }
}
