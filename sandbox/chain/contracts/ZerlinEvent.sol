pragma solidity ^0.8.39;

import "./Protocol.sol";

/// Events in a certificate's history, such as a repair. Each is pending until the owner accepts or refuses it.
contract ZerlinEvent is ProtocolContract {
    event EventCreated(uint256 indexed _tokenId, uint256 indexed _eventId, bytes32 indexed _imprint, string _uri, address _provider);
    event EventAccepted(uint256 indexed _eventId, address indexed _sender);
    event EventRefused(uint256 indexed _eventId, address indexed _sender);

    struct Record {
        string uri;
        bytes32 imprint;
        address provider;
        uint64 timestamp;
        uint256 tokenId;
    }

    mapping(uint256 => Record) private records;
    mapping(uint256 => uint256[]) public pendingEvents;
    mapping(uint256 => uint256[]) public tokenEventsList;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function eventsLength(uint256 _tokenId) external view returns (uint256) {
        return tokenEventsList[_tokenId].length;
    }

    function pendingEventsLength(uint256 _tokenId) external view returns (uint256) {
        return pendingEvents[_tokenId].length;
    }

    function getEvent(
        uint256 _eventId
    ) external view returns (string memory uri, bytes32 imprint, address provider, uint256 timestamp) {
        Record storage record = records[_eventId];
        require(record.provider != address(0), "there is no such event");
        return (record.uri, record.imprint, record.provider, record.timestamp);
    }

    function create(
        address _provider,
        uint256 _eventId,
        uint256 _tokenId,
        bytes32 _imprint,
        string calldata _uri
    ) external onlyStore {
        require(records[_eventId].provider == address(0), "this event id is taken");
        require(smartAsset.issuerOf(_tokenId) != address(0), "there is no such certificate");
        records[_eventId] = Record(_uri, _imprint, _provider, uint64(block.timestamp), _tokenId);
        pendingEvents[_tokenId].push(_eventId);
        emit EventCreated(_tokenId, _eventId, _imprint, _uri, _provider);
    }

    function accept(address _sender, uint256 _eventId) external onlyStore {
        tokenEventsList[removeFromPending(_sender, _eventId)].push(_eventId);
        emit EventAccepted(_eventId, _sender);
    }

    function refuse(address _sender, uint256 _eventId) external onlyStore {
        removeFromPending(_sender, _eventId);
        emit EventRefused(_eventId, _sender);
    }

    function removeFromPending(address _sender, uint256 _eventId) private returns (uint256 _tokenId) {
        _tokenId = records[_eventId].tokenId;
        require(_sender == smartAsset.ownerOf(_tokenId), "only the certificate's owner may do this");
        uint256[] storage pending = pendingEvents[_tokenId];
        for (uint256 i = 0; i < pending.length; i++) {
            if (pending[i] != _eventId) continue;
            pending[i] = pending[pending.length - 1];
            pending.pop();
            return _tokenId;
        }
        revert("this event is not pending");
    }
}
