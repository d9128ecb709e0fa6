/** Sets the custom properties that have a value. One without a value keeps what it had. */
export function setCustomProperties(element: HTMLElement, properties: Record<`--${string}`, string | undefined>): void {
  for (const [name, value] of Object.entries(properties)) {
    if (value) element.style.setProperty(name, value);
  }
}
