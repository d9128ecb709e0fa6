import { describe, expect, it, vi } from 'vitest';
import { addressFile } from '../../../test/address-file.ts';
import { Zerlin } from '../zerlin/zerlin.ts';

const builder = await new Zerlin().init('testnet', { protocolConfiguration: addressFile });

// The development phrase that local chains come with, and its published first account.
const phrase = 'test test test test test test test test test test test junk';
const address = '0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266';
const privateKey = '0xac0974bec39a17e36ba4a6b4d238ff944bacb478cbed5efcae784d7bf4f2ff80';

describe('A wallet', () => {
  it.each([phrase, ` ${phrase.replace('junk', '  JUNK\n')}`])(
    'is the phrase’s first account and keeps it as typed: %j',
    (typed) => {
      const wallet = builder.fromMnemonic(typed);

      expect(wallet).toMatchObject({ address, privateKey, mnemnonic: typed });
    },
  );

  it.each([
    ['with the browser’s cryptography', crypto],
    ['on a page that is not secure', {}],
  ])('is the same when its key is derived in small steps, %s', async (_, cryptography) => {
    const other = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
    vi.stubGlobal('crypto', cryptography);
    try {
      expect(await builder.openMnemonic(other)).toMatchObject({
        address: '0x58A57ed9d8d624cBD12e2C467D34787555bB1b25',
      });
      expect(await builder.openMnemonic(phrase)).toMatchObject({ address, privateKey, mnemnonic: phrase });
      const fromPdf = phrase.replace('test', 'te\ufb06'); // with "st" as one character
      expect(await builder.openMnemonic(fromPdf)).toMatchObject({ address, mnemnonic: fromPdf });
      await expect(builder.openMnemonic(phrase.replace('junk', 'test'))).rejects.toThrow('invalid mnemonic');
    } finally {
      vi.unstubAllGlobals();
    }
  });

  it('comes from a new phrase each time, which leads back to it', () => {
    const wallet = builder.fromRandomMnemonic();

    expect(wallet.mnemnonic!.split(' ')).toHaveLength(12);
    expect(builder.fromMnemonic(wallet.mnemnonic!).address).toBe(wallet.address);
    expect(builder.fromRandomMnemonic().address).not.toBe(wallet.address);
  });

  it.each([
    ['abc123xyz789', '000000000000000000000000000000000000000061626331323378797a373839'],
    ['123456789012', '0000000000000000000000000000000000000000000000000000001cbe991a14'],
    ['12345678901234567890', '000000000000000000000000000000000000000000000000ab54a98ceb1f0ad2'],
  ])('derives its key from the passphrase %s', (passphrase, digits) => {
    expect(builder.fromPassPhrase(passphrase).privateKey).toBe(`0x${digits}`);
  });

  it.each([
    ['invalid mnemonic', () => builder.fromMnemonic(phrase.replace('junk', 'test'))],
    ['privateKey should start with 0x', () => builder.fromPrivateKey(privateKey.slice(2))],
    ['privateKey should start with 0x', () => builder.fromPassPhrase('a'.repeat(33))],
    ['invalid address', () => builder.fromMetamask('0x12')],
  ])('is not made from nonsense: %s', (message, make) => {
    expect(make).toThrow(message);
  });

  it('that is read-only has the zero address and no key', () => {
    const wallet = builder.readOnlyWallet();

    expect(wallet.address).toBe(`0x${'0'.repeat(40)}`);
    expect(wallet.privateKey).toBeUndefined();
  });
});
