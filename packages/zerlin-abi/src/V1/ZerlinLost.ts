import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Flags certificates whose product is missing or stolen. */
export const ZerlinLost = document(
  parseAbi([
    'constructor(address _smartAssetAddress, address _managerIdentity)',
    'function isMissing(uint256 _tokenId) view returns (bool _isMissing)',
    'function isStolen(uint256 _tokenId) view returns (bool _isStolen)',
    'function setMissingStatus(uint256 _tokenId)',
    'function setStolenStatus(uint256 _tokenId)',
    'function unsetMissingStatus(uint256 _tokenId)',
    'function unsetStolenStatus(uint256 _tokenId)',
    'event NewManagerIdentity(address indexed _newManagerIdentity)',
    'event Missing(uint256 indexed _tokenId)',
    'event UnMissing(uint256 indexed _tokenId)',
    'event AuthorizedIdentityAdded(address indexed _newIdentityAuthorized)',
    'event AuthorizedIdentityRemoved(address indexed _newIdentityUnauthorized)',
    'event Stolen(uint256 indexed _tokenId)',
    'event UnStolen(uint256 indexed _tokenId)',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
  ]),
);
