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
  private readonly strip = this.addStrip(inject(DOCUMENT));

  show({ text, background }: StatusBarLook): void {
    this.strip.style.background = background ?? 'transparent';
    // What opens over a page is as light as the text of a dark bar: there the strip lies over everything.
    this.strip.style.zIndex = background && text === 'light' ? '60000' : '1000';
    const calls = [StatusBar.setStyle({ style: text === 'light' ? Style.Dark : Style.Light })];
    if (Capacitor.getPlatform() === 'android' && background) {
      calls.push(StatusBar.setOverlaysWebView({ overlay: false }), StatusBar.setBackgroundColor({ color: background }));
    }
    Promise.all(calls).catch(() => undefined); // a bar of another look harms nothing
  }

  private addStrip(document: Document): HTMLElement {
    const strip = document.createElement('div');
    strip.className = 'status-bar-strip';
    Object.assign(strip.style, {
      position: 'fixed',
      inset: '0 0 auto',
      height: 'var(--ion-safe-area-top)',
      pointerEvents: 'none',
    });
    document.body.append(strip);
    return strip;
  }
}

class NoStatusBar extends NativeStatusBar {
  show(): void {
    // There is none.
  }
}
