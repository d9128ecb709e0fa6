pragma solidity ^0.8.39;

import "./Protocol.sol";

/// Flags a certificate's product as missing (set by the owner) or stolen (set by the maker).
contract ZerlinLost is ProtocolContract {
    event Missing(uint256 indexed _tokenId);
    event UnMissing(uint256 indexed _tokenId);
    event Stolen(uint256 indexed _tokenId);
    event UnStolen(uint256 indexed _tokenId);

    mapping(uint256 => bool) private missing;
    mapping(uint256 => bool) private stolen;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function isMissing(uint256 _tokenId) external view returns (bool _isMissing) {
        return missing[_tokenId];
    }

    function isStolen(uint256 _tokenId) external view returns (bool _isStolen) {
        return stolen[_tokenId];
    }

    function setMissingStatus(uint256 _tokenId) external onlyOwnerOf(_tokenId) {
        missing[_tokenId] = true;
        emit Missing(_tokenId);
    }

    function unsetMissingStatus(uint256 _tokenId) external onlyOwnerOf(_tokenId) {
        missing[_tokenId] = false;
        emit UnMissing(_tokenId);
    }

    function setStolenStatus(uint256 _tokenId) external onlyMaker {
        stolen[_tokenId] = true;
        emit Stolen(_tokenId);
    }

    function unsetStolenStatus(uint256 _tokenId) external onlyMaker {
        stolen[_tokenId] = false;
        emit UnStolen(_tokenId);
    }
}
