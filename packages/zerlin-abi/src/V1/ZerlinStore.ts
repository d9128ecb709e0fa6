import { parseAbi } from 'viem';
import { document } from '../document.ts';
import { store } from '../store.ts';

/** Creates certificates, events and messages, paid in credits, and handles claims. */
export const ZerlinStore = document(
  parseAbi([
    ...store,
    'function canDestroy(uint256 _tokenId, address _sender) view returns (bool)',
    'function canTransfer(address _to, address _from, uint256 _tokenId) view returns (bool)',
  ]),
);
