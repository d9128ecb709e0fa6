pragma solidity ^0.8.39;

import "./Protocol.sol";

/// The current imprint of each certificate: that of its last update, or else the original.
contract ZerlinUpdate is ProtocolContract {
    event SmartAssetUpdated(uint256 indexed _tokenId, bytes32 indexed _imprint);

    mapping(uint256 => bytes32) private updated;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function getImprint(uint256 _tokenId) external view returns (bytes32) {
        return updated[_tokenId] == 0 ? smartAsset.tokenImprint(_tokenId) : updated[_tokenId];
    }

    function updateSmartAsset(uint256 _tokenId, bytes32 _imprint) external onlyStore {
        updated[_tokenId] = _imprint;
        emit SmartAssetUpdated(_tokenId, _imprint);
    }
}
