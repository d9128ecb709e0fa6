pragma solidity ^0.8.39;

import "./Protocol.sol";

/// The certificates: who issued and who owns each, and the keys derived from its passphrases.
abstract contract ZerlinSmartAsset is ProtocolContract {
    event Transfer(address indexed _from, address indexed _to, uint256 indexed _tokenId);

    uint256 private constant CONTENT_KEY = 0; // from the first passphrase; always allows reading the content
    uint256 private constant REQUEST_KEY = 1; // allows claiming the certificate

    struct Certificate {
        address owner;
        uint64 ownedIndex; // index in `owned[owner]`
        address issuer; // zero while the id is only reserved
        uint64 recoveryDate;
        bytes32 imprint;
        string uri;
    }

    string public constant name = "Certificates";
    string public constant symbol = "CERT";
    mapping(uint256 => Certificate) private certificates;
    mapping(address => uint256[]) private owned;
    mapping(uint256 => mapping(uint256 => address)) private keys;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function ownerOf(uint256 _tokenId) public view returns (address _owner) {
        _owner = certificates[_tokenId].owner;
        require(_owner != address(0), "there is no such certificate");
    }

    function issuerOf(uint256 _tokenId) public view virtual returns (address _tokenIssuer) {
        return certificates[_tokenId].issuer;
    }

    function tokenURI(uint256 _tokenId) external view returns (string memory) {
        return certificates[_tokenId].uri;
    }

    function tokenImprint(uint256 _tokenId) external view returns (bytes32 _imprint) {
        return certificates[_tokenId].imprint;
    }

    function tokenRecoveryDate(uint256 _tokenId) external view returns (uint256 _tokenRecoveryTimestamp) {
        return certificates[_tokenId].recoveryDate;
    }

    function tokenHashedAccess(uint256 _tokenId, uint256 _tokenType) external view returns (address _tokenAccess) {
        return keys[_tokenId][_tokenType];
    }

    function balanceOf(address _owner) external view returns (uint256) {
        return owned[_owner].length;
    }

    function tokenOfOwnerByIndex(address _owner, uint256 _index) external view returns (uint256) {
        return owned[_owner][_index];
    }

    function addTokenAccess(uint256 _tokenId, address _key, bool _enable, uint256 _tokenType) external {
        require(msg.sender == ownerOf(_tokenId), "only the certificate's owner may do this");
        keys[_tokenId][_tokenType] = _enable ? _key : address(0);
        emitAccessAdded(_tokenId, _key, _enable, _tokenType);
    }

    function safeTransferFrom(address _from, address _to, uint256 _tokenId) external {
        transferFrom(_from, _to, _tokenId);
    }

    function transferFrom(address _from, address _to, uint256 _tokenId) public {
        require(msg.sender == ownerOf(_tokenId) && _from == msg.sender, "only the certificate's owner may do this");
        move(_tokenId, _to);
    }

    function recoverTokenToIssuer(uint256 _tokenId) external {
        require(msg.sender == issuerOf(_tokenId), "only the issuer recovers a certificate");
        require(block.timestamp < certificates[_tokenId].recoveryDate, "the recovery date has passed");
        move(_tokenId, msg.sender);
        emitRecovered(_tokenId);
    }

    function reserveToken(uint256 _tokenId, address _to) external onlyStore {
        require(certificates[_tokenId].owner == address(0), "this certificate id is taken");
        move(_tokenId, _to);
    }

    function hydrateToken(
        address _issuer,
        uint256 _tokenId,
        bytes32 _imprint,
        string calldata _uri,
        address _initialKey,
        uint256 _recoveryDate,
        bool _initialKeyIsRequestKey
    ) external onlyStore {
        Certificate storage certificate = certificates[_tokenId];
        if (certificate.owner == address(0)) move(_tokenId, _issuer);
        require(certificate.owner == _issuer && certificate.imprint == 0, "this certificate id is taken");
        certificate.issuer = _issuer;
        certificate.recoveryDate = uint64(_recoveryDate);
        certificate.imprint = _imprint;
        certificate.uri = _uri;
        keys[_tokenId][CONTENT_KEY] = _initialKey;
        if (_initialKeyIsRequestKey) keys[_tokenId][REQUEST_KEY] = _initialKey;
        whitelist.addWhitelistedAddress(_tokenId, _issuer);
        emitHydrated(_tokenId, _imprint, _uri, _initialKey, _recoveryDate, _initialKeyIsRequestKey);
    }

    /// Transfers the certificate to `_newOwner`, if the claim is signed with the request key.
    function requestToken(
        uint256 _tokenId,
        bytes32 _hash,
        bool _keepRequestToken,
        bytes calldata _signature,
        address _newOwner
    ) external onlyStore {
        bytes32 request = keccak256(abi.encode(_tokenId, _newOwner));
        require(_hash == keccak256(abi.encodePacked("\x19Ethereum Signed Message:\n32", request)), "signed for another request");
        address key = keys[_tokenId][REQUEST_KEY];
        require(key != address(0) && key == signerOf(_hash, _signature), "this passphrase opens no request");
        move(_tokenId, _newOwner);
        if (_keepRequestToken) keys[_tokenId][REQUEST_KEY] = key;
    }

    /// A transfer deletes the request key. The proof key stays, so that the old owner's proof can still be looked up.
    function move(uint256 _tokenId, address _to) private {
        require(_to != address(0), "nobody can't own a certificate");
        Certificate storage certificate = certificates[_tokenId];
        address from = certificate.owner;
        if (from != address(0)) {
            uint256[] storage left = owned[from];
            uint256 last = left[left.length - 1];
            left[certificate.ownedIndex] = last;
            certificates[last].ownedIndex = certificate.ownedIndex;
            left.pop();
            delete keys[_tokenId][REQUEST_KEY];
        }
        certificate.owner = _to;
        certificate.ownedIndex = uint64(owned[_to].length);
        owned[_to].push(_tokenId);
        emit Transfer(from, _to, _tokenId);
    }

    function signerOf(bytes32 _hash, bytes calldata _signature) private pure returns (address) {
        require(_signature.length == 65, "a signature has 65 bytes");
        return ecrecover(_hash, uint8(_signature[64]), bytes32(_signature[:32]), bytes32(_signature[32:64]));
    }

    // The protocol versions emit different events here.
    function emitAccessAdded(uint256 _tokenId, address _key, bool _enable, uint256 _tokenType) internal virtual;
    function emitRecovered(uint256 _tokenId) internal virtual;
    function emitHydrated(uint256 _tokenId, bytes32 _imprint, string calldata _uri, address _key, uint256 _recoveryDate, bool _isRequestKey) internal virtual;
}

/// Version 1: these events have no indexed arguments, so logs can't be filtered by certificate. And `issuerOf` reverts for
/// an id that is only reserved, where version 2 answers the zero address: a wallet must cope with both.
contract ZerlinSmartAssetV1 is ZerlinSmartAsset {
    event Hydrated(uint256 _tokenId, bytes32 _imprint, string _uri, address _initialKey, uint256 _tokenRecoveryTimestamp, bool _initialKeyIsRequestKey, uint256 _tokenCreation);
    event TokenAccessAdded(uint256 _tokenId, address _encryptedTokenKey, bool _enable, uint256 _tokenType);
    event TokenRecovered(uint256 _token);

    constructor(Protocol memory protocol) ZerlinSmartAsset(protocol) {}

    function issuerOf(uint256 _tokenId) public view override returns (address _tokenIssuer) {
        _tokenIssuer = super.issuerOf(_tokenId);
        require(_tokenIssuer != address(0), "there is no such certificate");
    }

    function emitAccessAdded(uint256 _tokenId, address _key, bool _enable, uint256 _tokenType) internal override {
        emit TokenAccessAdded(_tokenId, _key, _enable, _tokenType);
    }

    function emitRecovered(uint256 _tokenId) internal override {
        emit TokenRecovered(_tokenId);
    }

    function emitHydrated(uint256 _tokenId, bytes32 _imprint, string calldata _uri, address _key, uint256 _recoveryDate, bool _isRequestKey) internal override {
        emit Hydrated(_tokenId, _imprint, _uri, _key, _recoveryDate, _isRequestKey, block.timestamp);
    }
}

/// Version 2: the events are indexed by certificate id.
contract ZerlinSmartAssetV2 is ZerlinSmartAsset {
    event Hydrated(uint256 indexed _tokenId, bytes32 indexed _imprint, string _uri, address _initialKey, uint256 _tokenRecoveryTimestamp, bool _initialKeyIsRequestKey, uint256 _tokenCreation);
    event TokenAccessAdded(uint256 indexed _tokenId, address _encryptedTokenKey, bool _enable, uint256 _tokenType);
    event TokenRecovered(uint256 indexed _token);

    constructor(Protocol memory protocol) ZerlinSmartAsset(protocol) {}

    function emitAccessAdded(uint256 _tokenId, address _key, bool _enable, uint256 _tokenType) internal override {
        emit TokenAccessAdded(_tokenId, _key, _enable, _tokenType);
    }

    function emitRecovered(uint256 _tokenId) internal override {
        emit TokenRecovered(_tokenId);
    }

    function emitHydrated(uint256 _tokenId, bytes32 _imprint, string calldata _uri, address _key, uint256 _recoveryDate, bool _isRequestKey) internal override {
        emit Hydrated(_tokenId, _imprint, _uri, _key, _recoveryDate, _isRequestKey, block.timestamp);
    }
}
