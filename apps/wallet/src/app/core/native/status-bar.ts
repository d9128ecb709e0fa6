import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Capacitor, SystemBarType, SystemBars, SystemBarsStyle } from '@capacitor/core';

export interface StatusBarLook {
  text: 'light' | 'dark';
  /** Absent for a transparent bar. */
  background?: string;
  /** Android's Back, Home and Recents, at the bottom of the screen. Dark if absent. */
  keys?: 'light' | 'dark';
}

/** The phone's status bar. Does nothing in a browser. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneStatusBar() : new NoStatusBar()),
})
export abstract class NativeStatusBar {
  abstract show(look: StatusBarLook): void;
}

/** An older web view of Android lies between the bars, which then show the window's white. Capacitor decides by the same. */
const isBetweenBars = (): boolean => Number(/Chrome\/(\d+)/.exec(navigator.userAgent)?.[1]) < 140;

/** The page extends under the bar, which has no colour of its own: a DOM element behind it provides that. */
class PhoneStatusBar extends NativeStatusBar {
  private readonly document = inject(DOCUMENT);
  private readonly isAndroid = Capacitor.getPlatform() === 'android';
  private strip?: HTMLElement;

  show({ text, background, keys = 'dark' }: StatusBarLook): void {
    this.strip ??= this.addStrip();
    // A page that slides out takes its dark header along, so the colour of the next one waits for that.
    this.strip.style.transition = background ? 'background 0.2s 0.3s' : 'none';
    this.strip.style.background = background ?? 'transparent';
    // Above the pages but below overlays. A dark bar goes above overlays too, or its light text would vanish on them.
    this.strip.style.zIndex = background && text === 'light' ? '60000' : '1000';
    const calls = [this.setStyle(text, SystemBarType.StatusBar)];
    if (this.isAndroid) calls.push(this.setStyle(keys, SystemBarType.NavigationBar)); // an iPhone has just one bar
    Promise.all(calls).catch(() => undefined); // cosmetic, so a failure is ignored
  }

  private setStyle(content: 'light' | 'dark', bar: SystemBarType): Promise<void> {
    const isLight = content === 'light' && !isBetweenBars();
    return SystemBars.setStyle({ style: isLight ? SystemBarsStyle.Dark : SystemBarsStyle.Light, bar });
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
