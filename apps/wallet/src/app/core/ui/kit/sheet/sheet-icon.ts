import type { IconConfig } from '../icon.component';

/** A glyph above the title of a sheet. */
export const sheetIcon = (name: IconConfig['name']): IconConfig => ({
  name,
  fontSize: 42,
  width: '72px',
  height: '72px',
  borderRadius: '16px',
  backgroundColor: '#eeeff2',
});
