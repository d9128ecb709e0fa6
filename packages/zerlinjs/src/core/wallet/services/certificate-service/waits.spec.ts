import { expect, it } from 'vitest';
import { answerInRounds } from '../../../../../test/waits.ts';
import { startWorld } from '../../../../../test/world.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';
import { MemoryStore } from '../simple-store/memory-store.ts';

const { sandbox, brand, builder } = await startWorld({ blockchainProxy: { enable: true } });
const [identityURI, identity, schema] = ['/:chainId/contract/:address/:event', '/published/*', '/*'];

it('A certificate takes six waits for the network in a row, and five once its schemas are known', async () => {
  new Zerlin().setStore(new MemoryStore());
  const { privateKey } = builder.fromRandomMnemonic();
  const waitsAtNextStart = async ({ id, passphrase }: { id: number; passphrase: string }) => {
    const { methods } = builder.fromPrivateKey(privateKey!);
    const query = { content: true, issuer: true, owner: true, isRequestable: true };
    return answerInRounds(sandbox, async () =>
      expect(await methods.getCertificate(id, passphrase, query)).toMatchObject({
        content: { isAuthentic: true },
        issuer: { isIdentityAuthentic: true },
        isRequestable: true,
      }),
    );
  };

  expect(await waitsAtNextStart(await brand.mint())).toEqual([
    ['eth_call'],
    [identityURI, 'eth_call'],
    [identity],
    [schema, 'update.read'],
    ['certificate.read'],
    [schema],
  ]);

  const otherBrand = await sandbox.brand('testnet', 'unapproved');
  expect(await waitsAtNextStart(await otherBrand.mint())).toEqual([
    ['eth_call'],
    [identityURI, 'eth_call'],
    [identity],
    [schema, 'update.read'], // nobody waits for this schema
    ['certificate.read'],
  ]);
});
