// Test vectors of BIP-39: everybody knows these phrases.
export const phrase = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
export const address = '0x58A57ed9d8d624cBD12e2C467D34787555bB1b25';

export const otherPhrase = 'letter advice cage absurd amount doctor acoustic avoid letter advice cage above';
export const otherAddress = '0x3061750d3dF69ef7B8d4407CB7f3F879Fd9d2398';
