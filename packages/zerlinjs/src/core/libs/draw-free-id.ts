/** This many taken ids in a row mean that the lookup is broken. */
const maximumDraws = 50;

/** Tries random ids until one is free, for a certificate, event or message created without an id. */
export async function drawFreeId(draw: () => number, isFree: (id: number) => Promise<boolean>): Promise<number> {
  for (let drawn = 0; drawn < maximumDraws; drawn++) {
    const id = draw();
    if (await isFree(id)) return id;
  }
  throw new Error('No free id was found');
}
