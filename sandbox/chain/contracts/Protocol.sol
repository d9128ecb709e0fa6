pragma solidity ^0.8.39;

// The interfaces through which the contracts call each other.

interface SmartAsset {
    function ownerOf(uint256 tokenId) external view returns (address);
    function issuerOf(uint256 tokenId) external view returns (address);
    function tokenImprint(uint256 tokenId) external view returns (bytes32);
    function reserveToken(uint256 tokenId, address to) external;
    function hydrateToken(address issuer, uint256 tokenId, bytes32 imprint, string calldata uri, address initialKey, uint256 recoveryDate, bool initialKeyIsRequestKey) external;
    function requestToken(uint256 tokenId, bytes32 hash, bool keepRequestToken, bytes calldata signature, address newOwner) external;
}

interface Token {
    function transferFrom(address from, address to, uint256 value) external returns (bool);
}

interface CreditHistory {
    function addCredits(address spender, uint256 creditType, uint256 quantity) external;
    function consumeCredit(address spender, uint256 creditType) external;
}

interface Events {
    function create(address provider, uint256 eventId, uint256 tokenId, bytes32 imprint, string calldata uri) external;
    function accept(address sender, uint256 eventId) external;
    function refuse(address sender, uint256 eventId) external;
}

interface Messages {
    function sendMessage(address sender, uint256 messageId, uint256 tokenId, bytes32 imprint) external;
    function readMessage(address reader, uint256 messageId) external;
}

interface Updates {
    function updateSmartAsset(uint256 tokenId, bytes32 imprint) external;
}

interface Whitelist {
    function isAuthorized(uint256 tokenId, address sender, address tokenOwner) external view returns (bool);
    function addWhitelistedAddress(uint256 tokenId, address sender) external;
}

/// The addresses of a network's contracts, computed in advance and passed to each constructor.
struct Protocol {
    address store;
    address userAction;
    Token zelk;
    CreditHistory creditHistory;
    Events eventZerlin;
    Messages message;
    SmartAsset smartAsset;
    Updates updateSmartAssets;
    Whitelist whitelist;
}

/// Base of the protocol's contracts: the other contracts' addresses, and the access modifiers.
abstract contract ProtocolContract {
    address internal immutable maker = msg.sender;
    address internal immutable store;
    address internal immutable userAction;
    Token internal immutable zelk;
    CreditHistory internal immutable creditHistory;
    Events internal immutable eventZerlin;
    Messages internal immutable message;
    SmartAsset internal immutable smartAsset;
    Updates internal immutable updateSmartAssets;
    Whitelist internal immutable whitelist;

    constructor(Protocol memory protocol) {
        store = protocol.store;
        userAction = protocol.userAction;
        zelk = protocol.zelk;
        creditHistory = protocol.creditHistory;
        eventZerlin = protocol.eventZerlin;
        message = protocol.message;
        smartAsset = protocol.smartAsset;
        updateSmartAssets = protocol.updateSmartAssets;
        whitelist = protocol.whitelist;
    }

    modifier onlyMaker() {
        require(msg.sender == maker, "only the maker may do this");
        _;
    }

    modifier onlyStore() {
        require(msg.sender == store, "only the store may do this");
        _;
    }

    modifier onlyOwnerOf(uint256 _tokenId) {
        require(msg.sender == smartAsset.ownerOf(_tokenId), "only the certificate's owner may do this");
        _;
    }
}
