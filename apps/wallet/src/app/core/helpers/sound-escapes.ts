/** Each "%", with the character that it escapes if there is one. */
const escapes = /%([0-7][\da-f]|[\da-f]{2}(%[89ab][\da-f])*)?/gi;

/** Escapes each "%" that escapes nothing, as in "?discount=20%off": the router can't read such an address. */
export const withSoundEscapes = (address: string): string =>
  address.replace(escapes, (escape) => {
    try {
      return decodeURIComponent(escape) && escape; // the build drops a call whose result is not used
    } catch {
      return escape.replaceAll('%', '%25');
    }
  });
