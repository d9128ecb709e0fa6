declare module 'svg2ttf' {
  export default function svg2ttf(svg: string, options: { ts: number }): { buffer: Uint8Array };
}
declare module 'ttf2eot' {
  export default function ttf2eot(ttf: Uint8Array): Uint8Array;
}
declare module 'ttf2woff' {
  export default function ttf2woff(ttf: Uint8Array): Uint8Array;
}
