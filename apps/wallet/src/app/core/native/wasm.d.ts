/** The build copies an imported WebAssembly file, and the import gives its URL. */
declare module '*.wasm' {
  const url: string;
  export default url;
}
