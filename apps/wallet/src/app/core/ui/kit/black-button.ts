import type { ButtonConfig } from './button.component';

// Not beside the component, which the first screen would then download too.
/** What a sheet or an empty page asks its user to do. `text` is already translated. */
export const blackButton = (text: string, { disabled = false } = {}): ButtonConfig => ({
  title: { text, color: 'white' },
  customStyle: { 'background-color': '#000' },
  disabled,
});
