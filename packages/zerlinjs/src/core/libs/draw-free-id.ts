/** So many taken ids in a row mean that the lookup answers anything. */
const maximumDraws = 50;

/** Draws ids until one is free: for a certificate, an event or a message that its issuer did not number. */
export async function drawFreeId(draw: () => number, isFree: (id: number) => Promise<boolean>): Promise<number> {
  for (let drawn = 0; drawn < maximumDraws; drawn++) {
    const id = draw();
    if (await isFree(id)) return id;
  }
  throw new Error('No free id was found');
}
