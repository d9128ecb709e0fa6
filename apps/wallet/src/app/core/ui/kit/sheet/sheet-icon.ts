import type { IconConfig } from '../icon.component';

const box = { width: '72px', height: '72px', borderRadius: '16px' };

/** A glyph above the title of a sheet. */
export const sheetIcon = (name: IconConfig['name']): IconConfig => ({
  ...box,
  name,
  fontSize: 42,
  backgroundColor: '#eeeff2',
});

/** A brand's logo or a product's picture above the title of a sheet. Without an address the box is empty. */
export const sheetPicture = (url?: string, backgroundColor = '#f5f5f5'): IconConfig => ({
  ...box,
  image: { url, width: '100%', height: '100%' },
  border: '1px solid rgba(0, 0, 0, 0.06)',
  backgroundColor,
});
