/** Sets CSS custom properties. Those without a value are left unchanged. */
export function setCustomProperties(element: HTMLElement, properties: Record<`--${string}`, string | undefined>): void {
  for (const [name, value] of Object.entries(properties)) {
    if (value) element.style.setProperty(name, value);
  }
}
