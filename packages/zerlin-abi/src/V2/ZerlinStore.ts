import { parseAbi } from 'viem';
import { document } from '../document.ts';
import { store } from '../store.ts';

/** Creates certificates, events and messages, paid in credits, and handles claims. */
export const ZerlinStore = document(
  parseAbi([
    ...store,
    'function authorizedMintAddress() view returns (address)',
    'function canDestroy(uint256 _tokenId, address _sender) pure returns (bool)',
    'function canTransfer(address _to, address _from, uint256 _tokenId) pure returns (bool)',
    'function setAuthorizedMintAddress(address _newAuthorizedMintAddress)',
  ]),
  {
    _acceptedToken: 'contract ERC20',
    _nonFungibleRegistry: 'contract ERC721',
    acceptedToken: 'contract ERC20Interface',
    creditHistory: 'contract iZerlinCreditHistory',
    nonFungibleRegistry: 'contract ERC721Interface',
    zerlinEvent: 'contract iZerlinEvent',
    zerlinMessage: 'contract iZerlinMessage',
    zerlinUpdate: 'contract iZerlinUpdate',
  },
);
