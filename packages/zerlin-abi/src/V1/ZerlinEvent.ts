import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** What issuers record about a certificate; pending until its owner accepts or refuses it. */
export const ZerlinEvent = document(
  parseAbi([
    'constructor(address _smartAssetAddress, address _zerlinWhitelistAddress)',
    'function eventsLength(uint256 _tokenId) view returns (uint256)',
    'function getEvent(uint256 _eventId) view returns (string uri, bytes32 imprint, address provider, uint256 timestamp)',
    'function pendingEvents(uint256, uint256) view returns (uint256)',
    'function pendingEventsLength(uint256 _tokenId) view returns (uint256)',
    'function tokenEventsList(uint256, uint256) view returns (uint256)',
    'event EventCreated(uint256 indexed _tokenId, uint256 indexed _eventId, bytes32 indexed _imprint, string _uri, address _provider)',
    'event EventAccepted(uint256 indexed _eventId, address indexed _sender)',
    'event EventRefused(uint256 indexed _eventId, address indexed _sender)',
    'event EventDestroyed(uint256 indexed _eventId)',
    'event DestroyRequestUpdated(uint256 indexed _eventId, bool _active)',
    'event EventDestroyDelayUpdated(uint256 _newDelay)',
    'event Pause()',
    'event Unpause()',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
  ]),
);
