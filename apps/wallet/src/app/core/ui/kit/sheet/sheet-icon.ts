import type { IconConfig } from '../icon.component';

const box = { width: '72px', height: '72px', borderRadius: '16px' };

/** A glyph above the title of a sheet. */
export const sheetIcon = (name: IconConfig['name']): IconConfig => ({
  ...box,
  name,
  fontSize: 42,
  backgroundColor: 'var(--color-new-grey)',
});

/** A brand's logo or a product's picture above the title of a sheet. Without an address the box is empty. */
export const sheetPicture = (url?: string, backgroundColor = 'var(--color-new-picture)'): IconConfig => ({
  ...box,
  image: { url, width: '100%', height: '100%' },
  border: '1px solid var(--color-rim)',
  backgroundColor,
});
