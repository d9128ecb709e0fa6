import type { StyleConfig } from '@zerlinprivate/wallet-shared-components/frame';

/** The app's theme as a style for the shared package's modals, which can't read it themselves. */
export function sharedModalStyle(): StyleConfig {
  const theme = getComputedStyle(document.documentElement);
  const action = theme.getPropertyValue('--color-action-primary');
  const secondary = theme.getPropertyValue('--color-bg-secondary');
  return {
    fontFamily: theme.getPropertyValue('--font-text'),
    buttons: { bgColor: action, bgHoverColor: action }, // the theme gives labels their colour
    modal: { borderColor: secondary, titleColor: theme.getPropertyValue('--color-modal-title') },
  };
}
