import type { ButtonConfig } from '../../../../core/ui/kit/button.component';

/** A black button of the sheets in which a certificate is passed on. */
export const sheetButton = (text: string, { disabled = false } = {}): ButtonConfig => ({
  title: { text, color: 'white' },
  customStyle: { 'background-color': '#000' },
  disabled,
});
