/** The address of the wallet that a recovery phrase opens. Rejects for an invalid phrase. */
export async function addressOfPhrase(mnemonic: string): Promise<string> {
  const { libs } = await import('@zerlin/zerlinjs');
  return libs.addressOfMnemonic(mnemonic);
}
