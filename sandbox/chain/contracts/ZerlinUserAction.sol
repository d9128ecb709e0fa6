pragma solidity ^0.8.39;

import "./Protocol.sol";

/// Lets an owner whitelist a sender for a certificate.
contract ZerlinUserAction is ProtocolContract {
    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function addAddressToWhitelist(uint256 _tokenId, address _address) external onlyOwnerOf(_tokenId) {
        whitelist.addWhitelistedAddress(_tokenId, _address);
    }
}
