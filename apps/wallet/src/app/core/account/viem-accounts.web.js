// Takes the place of `viem/accounts` in the web edition. That index also names the keys and word lists of recovery
// phrases, so the first file would hold them too. An export that is missing here fails the build.
export { generatePrivateKey } from '../../../../../../node_modules/viem/_esm/accounts/generatePrivateKey.js';
export { privateKeyToAccount } from '../../../../../../node_modules/viem/_esm/accounts/privateKeyToAccount.js';
export { privateKeyToAddress } from '../../../../../../node_modules/viem/_esm/accounts/utils/privateKeyToAddress.js';
export { publicKeyToAddress } from '../../../../../../node_modules/viem/_esm/accounts/utils/publicKeyToAddress.js';
export { signMessage } from '../../../../../../node_modules/viem/_esm/accounts/utils/signMessage.js';
export { signTransaction } from '../../../../../../node_modules/viem/_esm/accounts/utils/signTransaction.js';
