import { parseAbi } from 'viem';
import { document } from '../document.ts';
import { smartAsset } from '../smart-asset.ts';

/** The certificate token. Unlike in V1, its non-ERC-721 events index the token id. */
export const ZerlinSmartAsset = document(
  parseAbi([
    ...smartAsset,
    'event Hydrated(uint256 indexed _tokenId, bytes32 indexed _imprint, string _uri, address _initialKey, uint256 _tokenRecoveryTimestamp, bool _initialKeyIsRequestKey, uint256 _tokenCreation)',
    'event RecoveryRequestUpdated(uint256 indexed _tokenId, bool _active)',
    'event TokenRecovered(uint256 indexed _token)',
    'event TokenURIUpdated(uint256 indexed _tokenId, string URI)',
    'event TokenAccessAdded(uint256 indexed _tokenId, address _encryptedTokenKey, bool _enable, uint256 _tokenType)',
    'event TokenDestroyed(uint256 indexed _tokenId)',
  ]),
);
