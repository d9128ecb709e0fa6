import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Messages from issuers to the owners of certificates. */
export const ZerlinMessage = document(
  parseAbi([
    'constructor(address _whitelistAddress, address _smartAssetAddress)',
    'function messageLengthByReceiver(address _receiver) view returns (uint256)',
    'function messages(uint256) view returns (bytes32 imprint, address sender, address to, uint256 tokenId)',
    'function receiverToMessageIds(address, uint256) view returns (uint256)',
    'event MessageSent(address indexed _receiver, address indexed _sender, uint256 indexed _tokenId, uint256 _messageId)',
    'event MessageRead(address indexed _receiver, address indexed _sender, uint256 indexed _messageId)',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
  ]),
);
