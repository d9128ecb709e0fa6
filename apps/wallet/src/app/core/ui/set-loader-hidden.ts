/** Keeps the loader of background work from covering a page that fills the screen, such as the PIN page. */
export function setLoaderHidden(isHidden: boolean): void {
  document.body.classList.toggle('body--without--app-loader', isHidden);
}
