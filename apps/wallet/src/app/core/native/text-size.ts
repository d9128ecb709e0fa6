import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { TextZoom } from '@capacitor/text-zoom';

/**
 * The size of text that the user has chosen for the whole phone. The page's own rules follow it: an iPhone sees to that
 * itself, while Android would enlarge every text after the layout, also those whose size a rule limits.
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
