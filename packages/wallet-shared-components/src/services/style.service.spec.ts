import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it } from 'vitest';
import { StyleService, type LibraryTheme, type StyleConfig } from './style.service';

describe('StyleService', () => {
  const colors = { primary: '#ffffff', secondary: '#d3bf92', action: '#d3bf92' };
  let service: StyleService;
  let style: StyleConfig;
  let themes: LibraryTheme[];

  beforeEach(() => {
    service = TestBed.inject(StyleService);
    themes = [];
    service.customStyle.subscribe((current) => (style = current));
    service.libraryCustomTheme.subscribe((theme) => themes.push(theme));
  });

  it('keeps what a new style does not name, and replaces the buttons whole', () => {
    service.initStyle({ fontFamily: 'Brevant' });
    expect(style.buttons?.bgColor).toBe('#3880ff');

    service.initStyle({ buttons: { color: '#fff' } });
    expect(style).toEqual({ fontFamily: 'Brevant', buttons: { color: '#fff' }, spinnerColor: '#000' });
  });

  it("gives the style's font to the theme, once there is a theme", () => {
    service.initStyle({ fontFamily: 'Brevant' });
    expect(themes).toEqual([]);

    const theme = { fonts: { text: 'Inter', title: 'Lato' }, colors };
    service.setLibraryTheme(theme);
    service.setLibraryTheme(theme);
    service.initStyle({});

    const styled = { fonts: { text: 'Brevant', title: 'Brevant' }, colors };
    expect(themes).toEqual([styled, theme, styled]);
  });
});
