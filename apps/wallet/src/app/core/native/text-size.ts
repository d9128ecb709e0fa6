import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { TextZoom } from '@capacitor/text-zoom';

/**
 * Applies the phone's text size setting as the root font size. An iPhone does that itself. Android's own text zoom is
 * turned off, because it also enlarges text whose size the CSS limits.
 */
@Injectable({ providedIn: 'root' })
export class TextSize {
  private readonly page = inject(DOCUMENT).documentElement;

  async follow(): Promise<void> {
    if (Capacitor.getPlatform() !== 'android') return;
    try {
      const { value } = await TextZoom.getPreferred();
      await TextZoom.set({ value: 1 });
      this.page.style.fontSize = `${value * 100}%`;
    } catch (error) {
      console.warn('The phone enlarges the text by itself', error);
    }
  }
}
