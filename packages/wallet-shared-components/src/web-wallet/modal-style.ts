/** The look of the web wallet's modals: as tall as their content, whatever styles the page brings. */
const modalStyle = `
ion-modal.zerlin-modal, ion-modal.zerlin-modal.mini { position: fixed; --height: auto; --width: min(90%, 600px); }
ion-modal.zerlin-modal::part(content) { background: #fff; box-shadow: none; border-radius: 16px; max-width: 90%; padding: 10px; }
ion-modal.zerlin-modal > .ion-page { position: relative; display: block; height: auto; contain: none; }
ion-modal.zerlin-modal-transparent-bg::part(content) { background: transparent; padding: 0; }
ion-modal::part(content) { overflow: auto; }
`;

/** Adds the style to the page. Of several, the last one counts. */
export function addModalStyle(document: Document, fontFamily?: string): void {
  const style = document.createElement('style');
  const font = fontFamily && `.zerlin-wallet-font { font-family: ${fontFamily} !important; }`;
  style.textContent = modalStyle + (font ?? '');
  document.head.append(style);
}
