import type { NativePlugins } from './plugins.ts';

type Style = 'LIGHT' | 'DARK' | 'DEFAULT';
type Bar = 'StatusBar' | 'NavigationBar';

/**
 * The clock at the top of the screen and, at Android's bottom, Back, Home and Recents. `DARK` means that they are light,
 * for a dark page. The phone is in dark mode, by which each of them goes until the app says otherwise.
 */
export class SystemBars {
  readonly styles: Record<Bar, Style> = { StatusBar: 'DARK', NavigationBar: 'DARK' };
  private readonly isIPhone: boolean;

  constructor(isIPhone: boolean) {
    this.isIPhone = isIPhone;
  }

  readonly plugins: NativePlugins = {
    SystemBars: {
      setStyle: ({ style, bar }: { style: Style; bar?: Bar }) => {
        const shown = style === 'DEFAULT' ? 'DARK' : style;
        // An iPhone has only the clock, and takes each call for that.
        if (this.isIPhone || bar !== 'NavigationBar') this.styles.StatusBar = shown;
        if (!this.isIPhone && bar !== 'StatusBar') this.styles.NavigationBar = shown;
      },
    },
  };
}
