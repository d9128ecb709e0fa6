pragma solidity ^0.8.39;

import "./Protocol.sol";

/// Messages to the owners of certificates.
contract ZerlinMessage is ProtocolContract {
    event MessageSent(address indexed _receiver, address indexed _sender, uint256 indexed _tokenId, uint256 _messageId);
    event MessageRead(address indexed _receiver, address indexed _sender, uint256 indexed _messageId);

    struct Message {
        bytes32 imprint;
        address sender;
        address to;
        uint256 tokenId;
    }

    mapping(uint256 => Message) public messages;
    mapping(address => uint256[]) public receiverToMessageIds;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function messageLengthByReceiver(address _receiver) external view returns (uint256) {
        return receiverToMessageIds[_receiver].length;
    }

    function sendMessage(address _sender, uint256 _messageId, uint256 _tokenId, bytes32 _imprint) external onlyStore {
        require(messages[_messageId].sender == address(0), "this message id is taken");
        address receiver = smartAsset.ownerOf(_tokenId);
        require(whitelist.isAuthorized(_tokenId, _sender, receiver), "the owner takes no messages from this sender");
        messages[_messageId] = Message(_imprint, _sender, receiver, _tokenId);
        receiverToMessageIds[receiver].push(_messageId);
        emit MessageSent(receiver, _sender, _tokenId, _messageId);
    }

    function readMessage(address _reader, uint256 _messageId) external onlyStore {
        require(_reader == messages[_messageId].to, "only the receiver reads a message");
        emit MessageRead(_reader, messages[_messageId].sender, _messageId);
    }
}
