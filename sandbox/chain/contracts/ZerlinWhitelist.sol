pragma solidity ^0.8.39;

import "./Protocol.sol";

/// The senders who may message a certificate's owner, and those whom the owner has blocked.
contract ZerlinWhitelist is ProtocolContract {
    event WhitelistedAddressAdded(uint256 _tokenId, address _address);
    event BlacklistedAddresAdded(address _sender, uint256 _tokenId, bool _activate);

    mapping(uint256 => mapping(address => bool)) private whitelisted;
    mapping(address => mapping(uint256 => mapping(address => bool))) private blocked;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function isWhitelisted(uint256 _tokenId, address _address) public view returns (bool _isWhitelisted) {
        return whitelisted[_tokenId][_address];
    }

    function isAuthorized(uint256 _tokenId, address _sender, address _tokenOwner) external view returns (bool) {
        return whitelisted[_tokenId][_sender] && !blocked[_tokenOwner][_tokenId][_sender];
    }

    function addWhitelistedAddress(uint256 _tokenId, address _address) external {
        require(
            msg.sender == address(smartAsset) || msg.sender == userAction || msg.sender == maker,
            "only the protocol and the maker whitelist a sender"
        );
        whitelisted[_tokenId][_address] = true;
        emit WhitelistedAddressAdded(_tokenId, _address);
    }

    function addBlacklistedAddress(address _sender, uint256 _tokenId, bool _activate) external onlyOwnerOf(_tokenId) {
        blocked[msg.sender][_tokenId][_sender] = _activate;
        emit BlacklistedAddresAdded(_sender, _tokenId, _activate);
    }
}
