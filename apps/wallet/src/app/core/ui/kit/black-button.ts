import type { ButtonConfig } from './button.component';

// In a file of its own: beside the button's component, it would bring that into the first screen.
/** What a sheet or an empty page asks its user to do. `text` is already translated. */
export const blackButton = (text: string, { disabled = false } = {}): ButtonConfig => ({
  title: { text, color: 'white' },
  customStyle: { 'background-color': '#000' },
  disabled,
});
