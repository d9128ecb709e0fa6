import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { StatusBar, Style } from '@capacitor/status-bar';

export interface StatusBarLook {
  text: 'light' | 'dark';
  /** Absent where the page shows through. */
  background?: string;
}

/** The phone's status bar; without a phone there is none, and nothing happens. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneStatusBar() : new NoStatusBar()),
})
export abstract class NativeStatusBar {
  abstract show(look: StatusBarLook): void;
}

/**
 * On an iPhone and on newer Androids the page always reaches under the bar, and a colour that is set for it is ignored.
 * So a strip of the page gives the colour there.
 */
class PhoneStatusBar extends NativeStatusBar {
  private readonly document = inject(DOCUMENT);
  private strip?: HTMLElement;

  show({ text, background }: StatusBarLook): void {
    this.strip ??= this.addStrip();
    this.strip.style.background = background ?? 'transparent';
    // Over the pages and under what opens over them; but that is as light as the text of a dark bar.
    this.strip.style.zIndex = background && text === 'light' ? '60000' : '1000';
    const calls = [StatusBar.setStyle({ style: text === 'light' ? Style.Dark : Style.Light })];
    if (Capacitor.getPlatform() === 'android' && background) {
      calls.push(StatusBar.setOverlaysWebView({ overlay: false }), StatusBar.setBackgroundColor({ color: background }));
    }
    Promise.all(calls).catch(() => undefined); // a bar of another look harms nothing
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
    // There is none.
  }
}
