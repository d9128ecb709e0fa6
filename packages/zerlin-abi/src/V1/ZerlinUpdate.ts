import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Imprints of certificates whose content was updated after they were made. */
export const ZerlinUpdate = document(
  parseAbi([
    'constructor(address _smartAssetAddress)',
    'function getImprint(uint256 _tokenId) view returns (bytes32)',
    'event SmartAssetUpdated(uint256 indexed _tokenId, bytes32 indexed _imprint)',
    'event StoreAddressUpdated(address indexed _newStoreAddress)',
    'event SmartAssetUpdateReaded(uint256 indexed _tokenId)',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
  ]),
);
