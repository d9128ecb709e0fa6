import { Cert, keyOf, toString, type Recipe, type SchemaNode } from '@quillon/cert';
import { sha } from '@quillon/utils';

const rounds = 30;

const text: SchemaNode = { type: 'string' };
const schema: SchemaNode = {
  type: 'object',
  properties: {
    brand: text,
    description: text,
    name: text,
    serial: text,
    medias: {
      type: 'array',
      items: { type: 'object', properties: { mediaType: text, type: text, url: text, hash: text } },
    },
  },
};

/** 2,000 leaves. */
const certificate = {
  brand: 'A brand',
  description: 'Made by hand, one piece at a time.',
  name: 'A watch',
  serial: 'W-0001',
  medias: Array.from({ length: 499 }, (_, index) => ({
    mediaType: 'picture',
    type: 'product',
    url: `pictures/of/the/product/${index}/front.jpg`,
    hash: `${index}`.padStart(64, '0'),
  })),
};

/** Every text that has to be hashed to make `recipe`. */
function hashedTexts({ path, values, nodes }: Recipe): string[] {
  const end = keyOf([...path, values.length]);
  return [
    ...values.flatMap(({ index, value, nonce }) => [
      toString(value),
      keyOf([...path, index]),
      sha(256, toString(value)) + nonce,
      nodes[2 * index + 1]!.hash + nodes[2 * index + 2]!.hash,
    ]),
    end,
    sha(256, end),
  ];
}

async function time(run: () => unknown): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}

export async function imprintOfLargeDocument(): Promise<string> {
  const cert = new Cert({ schema });
  const texts = (await cert.notarize(certificate)).flatMap(hashedTexts);
  // The fastest round of each: other work on the machine disturbed it least.
  let [digests, imprint] = [Infinity, Infinity];
  for (let round = 0; round < rounds; round++) {
    digests = Math.min(digests, await time(() => texts.forEach((each) => sha(256, each))));
    imprint = Math.min(imprint, await time(() => cert.imprint(certificate)));
  }
  return `Imprint of 2,000 leaves: ${(imprint / digests).toFixed(2)} times its digests (at most 1.5)`;
}
