import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Who may write to the owner of a certificate, and whom the owner has blocked. */
export const ZerlinWhitelist = document(
  parseAbi([
    'function addBlacklistedAddress(address _sender, uint256 _tokenId, bool _activate)',
    'function isAuthorized(uint256 _tokenId, address _sender, address _tokenOwner) view returns (bool)',
    'function isWhitelisted(uint256 _tokenId, address _address) view returns (bool _isWhitelisted)',
    'event WhitelistedAddressAdded(uint256 _tokenId, address _address)',
    'event BlacklistedAddresAdded(address _sender, uint256 _tokenId, bool _activate)',
    'event GrantAbilities(address indexed _target, uint256 indexed _abilities)',
    'event RevokeAbilities(address indexed _target, uint256 indexed _abilities)',
  ]),
);
