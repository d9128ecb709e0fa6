import { Injectable } from '@angular/core';
import { BehaviorSubject, ReplaySubject, take, type Observable } from 'rxjs';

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
  private readonly theme = new ReplaySubject<LibraryTheme>(1);

  readonly customStyle: Observable<StyleConfig> = this.style.asObservable();
  readonly libraryCustomTheme: Observable<LibraryTheme> = this.theme.asObservable();

  /** Lays a style over the current one; `buttons` and `modal` are replaced whole. Its font becomes the theme's, too. */
  initStyle(style: StyleConfig): void {
    const merged = { ...this.style.value, ...style };
    this.style.next(merged);
    const font = merged.fontFamily ?? '';
    this.theme
      .pipe(take(1))
      .subscribe((theme) => this.setLibraryTheme({ ...theme, fonts: { text: font, title: font } }));
  }

  setLibraryTheme(theme: LibraryTheme): void {
    this.theme.next(theme);
  }
}
