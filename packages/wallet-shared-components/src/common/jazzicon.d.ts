declare module '@metamask/jazzicon' {
  export default function jazzicon(diameter: number, seed: number): HTMLElement;
}
