import { Injectable } from '@angular/core';
import { BehaviorSubject, filter, type Observable } from 'rxjs';

/** Colours and fonts of buttons, modals and the spinner, as CSS values. */
export interface StyleConfig {
  fontFamily?: string;
  buttons?: { color?: string; bgColor?: string; bgHoverColor?: string; textHoverColor?: string };
  modal?: { bgColor?: string; borderColor?: string; textColor?: string; titleColor?: string };
  spinnerColor?: string;
}

/** What the host's theme gives to all components, as CSS values. */
export interface LibraryTheme {
  fonts: { text: string; title: string };
  colors: { primary: string; secondary: string; action: string };
}

/** The look that the components follow. */
@Injectable({ providedIn: 'root' })
export class StyleService {
  private readonly style = new BehaviorSubject<StyleConfig>({
    buttons: { color: '#ffffff', bgColor: '#3880ff', bgHoverColor: '#2b71ea' },
    spinnerColor: '#000',
  });
  private readonly theme = new BehaviorSubject<LibraryTheme | undefined>(undefined);
  /** The font of an `initStyle` that was called before a theme was set. */
  private awaitingTheme?: string;

  readonly customStyle: Observable<StyleConfig> = this.style.asObservable();
  readonly libraryCustomTheme: Observable<LibraryTheme> = this.theme.pipe(filter((theme) => theme !== undefined));

  /** Merges a style into the current one; `buttons` and `modal` are replaced whole. Also sets the theme's fonts. */
  initStyle(style: StyleConfig): void {
    const merged = { ...this.style.value, ...style };
    this.style.next(merged);
    this.awaitingTheme = merged.fontFamily ?? '';
    if (this.theme.value) this.setLibraryTheme(this.theme.value);
  }

  setLibraryTheme(theme: LibraryTheme): void {
    const font = this.awaitingTheme;
    this.awaitingTheme = undefined;
    this.theme.next(font === undefined ? theme : { ...theme, fonts: { text: font, title: font } });
  }
}
