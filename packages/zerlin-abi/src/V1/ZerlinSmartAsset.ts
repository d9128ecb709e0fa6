import { parseAbi } from 'viem';
import { document } from '../document.ts';
import { smartAsset } from '../smart-asset.ts';

/** The certificate token. Its non-ERC-721 events don't index the token id, so logs can't be filtered by it. */
export const ZerlinSmartAsset = document(
  parseAbi([
    ...smartAsset,
    'event Hydrated(uint256 _tokenId, bytes32 _imprint, string _uri, address _initialKey, uint256 _tokenRecoveryTimestamp, bool _initialKeyIsRequestKey, uint256 _tokenCreation)',
    'event RecoveryRequestUpdated(uint256 _tokenId, bool _active)',
    'event TokenRecovered(uint256 _token)',
    'event TokenURIUpdated(uint256 _tokenId, string URI)',
    'event TokenAccessAdded(uint256 _tokenId, address _encryptedTokenKey, bool _enable, uint256 _tokenType)',
    'event TokenDestroyed(uint256 _tokenId)',
  ]),
);
