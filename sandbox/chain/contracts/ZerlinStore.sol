pragma solidity ^0.8.39;

import "./Protocol.sol";

/// The entry point: issuers buy and spend credits; owners claim certificates, answer events and mark messages read.
contract ZerlinStore is ProtocolContract {
    event CreditBought(address indexed buyer, address indexed _receiver, uint256 indexed _creditType, uint256 quantity);
    event CreditSpended(uint256 indexed _type, uint256 _quantity);

    uint256 private constant CERTIFICATE = 0;
    uint256 private constant MESSAGE = 1;
    uint256 private constant EVENT = 2;
    uint256 private constant UPDATE = 3;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    modifier paidWith(uint256 _creditType) {
        creditHistory.consumeCredit(msg.sender, _creditType);
        emit CreditSpended(_creditType, 1);
        _;
    }

    function getCreditPrice(uint256 _creditType) public pure returns (uint256) {
        require(_creditType <= UPDATE, "there is no such credit");
        return 1 ether;
    }

    function buyCredit(uint256 _creditType, uint256 _quantity, address _to) external {
        zelk.transferFrom(msg.sender, maker, getCreditPrice(_creditType) * _quantity);
        creditHistory.addCredits(_to, _creditType, _quantity);
        emit CreditBought(msg.sender, _to, _creditType, _quantity);
    }

    function reserveToken(uint256 _id, address _to) external {
        smartAsset.reserveToken(_id, _to);
    }

    function hydrateToken(
        uint256 _tokenId,
        bytes32 _imprint,
        string calldata _uri,
        address _encryptedInitialKey,
        uint256 _tokenRecoveryTimestamp,
        bool _initialKeyIsRequestKey,
        address _providerBrand
    ) external paidWith(CERTIFICATE) {
        smartAsset.hydrateToken(
            msg.sender,
            _tokenId,
            _imprint,
            _uri,
            _encryptedInitialKey,
            _tokenRecoveryTimestamp,
            _initialKeyIsRequestKey
        );
    }

    function updateSmartAsset(uint256 _tokenId, bytes32 _imprint, address _providerBrand) external paidWith(UPDATE) {
        require(msg.sender == smartAsset.issuerOf(_tokenId), "only the issuer updates a certificate");
        updateSmartAssets.updateSmartAsset(_tokenId, _imprint);
    }

    function requestToken(
        uint256 _tokenId,
        bytes32 _hash,
        bool _keepRequestToken,
        address _providerOwner,
        bytes calldata _signature
    ) external {
        smartAsset.requestToken(_tokenId, _hash, _keepRequestToken, _signature, msg.sender);
    }

    function requestToken(
        uint256 _tokenId,
        bytes32 _hash,
        bool _keepRequestToken,
        address _providerOwner,
        bytes calldata _signature,
        address _newOwner
    ) external {
        smartAsset.requestToken(_tokenId, _hash, _keepRequestToken, _signature, _newOwner);
    }

    function createEvent(
        uint256 _eventId,
        uint256 _tokenId,
        bytes32 _imprint,
        string calldata _uri,
        address _providerBrand
    ) external paidWith(EVENT) {
        eventZerlin.create(msg.sender, _eventId, _tokenId, _imprint, _uri);
    }

    function acceptEvent(uint256 _eventId, address _providerOwner) external {
        eventZerlin.accept(msg.sender, _eventId);
    }

    function refuseEvent(uint256 _eventId, address _providerOwner) external {
        eventZerlin.refuse(msg.sender, _eventId);
    }

    function createMessage(
        uint256 _messageId,
        uint256 _tokenId,
        bytes32 _imprint,
        address _providerBrand
    ) external paidWith(MESSAGE) {
        message.sendMessage(msg.sender, _messageId, _tokenId, _imprint);
    }

    function readMessage(uint256 _messageId, address _walletProvider) external {
        message.readMessage(msg.sender, _messageId);
    }
}
