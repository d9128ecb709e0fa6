import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Lets an owner whitelist an address for a certificate. */
export const ZerlinUserAction = document(
  parseAbi([
    'constructor(address _whitelistAddress, address _smartAssetAddress)',
    'function addAddressToWhitelist(uint256 _tokenId, address _address)',
  ]),
);
