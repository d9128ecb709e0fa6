/**
 * Copies a text, within a tap. Pages at `http:` have no clipboard, and frames may have no right to it: there the browser's
 * older copy command serves. Resolves with whether the text was copied.
 */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyByCommand(text);
  }
}

function copyByCommand(text: string): boolean {
  const answer = (event: ClipboardEvent): void => {
    event.preventDefault();
    event.clipboardData?.setData('text/plain', text);
  };
  // Safari copies nothing without a selection. A text field would need the focus, which an open modal keeps to itself.
  const selected = document.createElement('span');
  selected.textContent = text;
  selected.style.cssText = 'position: fixed; opacity: 0; -webkit-user-select: text; user-select: text;';
  document.body.append(selected);
  getSelection()?.selectAllChildren(selected);
  selected.addEventListener('copy', answer);
  // eslint-disable-next-line baseline-js/use-baseline -- the only other way to copy
  const isCopied = document.execCommand('copy');
  selected.remove();
  return isCopied;
}
