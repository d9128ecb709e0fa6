pragma solidity ^0.8.39;

import "./Protocol.sol";

/// The registry of issuers. Each submits its identity's URI and imprint; they apply once the maker validates them.
contract ZerlinIdentity is ProtocolContract {
    event AddressApprovedAdded(address _newIdentity, bytes3 _addressId);
    event AddressApprovedRemoved(address _newIdentity);
    event URIUpdated(address _identity, string _uri, bytes32 _imprint);
    event URIValidate(address _identity, string _uri, bytes32 _imprint);

    mapping(address => string) private uris;
    mapping(address => bytes32) private imprints;
    mapping(address => string) private waitingUris;
    mapping(address => bytes32) private waitingImprints;
    mapping(address => bool) private approved;
    mapping(bytes3 => address) private identities;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function addressURI(address _identity) external view returns (string memory _uri) {
        return uris[_identity];
    }

    function addressImprint(address _identity) external view returns (bytes32 _imprint) {
        return imprints[_identity];
    }

    function waitingURI(address _identity) external view returns (string memory _waitingUri) {
        return waitingUris[_identity];
    }

    function waitingImprint(address _identity) external view returns (bytes32 _waitingImprint) {
        return waitingImprints[_identity];
    }

    function addressIsApproved(address _identity) external view returns (bool _isApproved) {
        return approved[_identity];
    }

    function addressFromId(bytes3 _id) external view returns (address _identity) {
        return identities[_id];
    }

    function updateInformations(string calldata _uri, bytes32 _imprint) external {
        waitingUris[msg.sender] = _uri;
        waitingImprints[msg.sender] = _imprint;
        emit URIUpdated(msg.sender, _uri, _imprint);
    }

    function validateInformation(address _identity) external onlyMaker {
        uris[_identity] = waitingUris[_identity];
        imprints[_identity] = waitingImprints[_identity];
        delete waitingUris[_identity];
        delete waitingImprints[_identity];
        emit URIValidate(_identity, uris[_identity], imprints[_identity]);
    }

    /// The short id of an issuer is the first three bytes of its address.
    function addAddressToApprovedList(address _identity) external onlyMaker {
        bytes3 id = bytes3(bytes20(_identity));
        approved[_identity] = true;
        identities[id] = _identity;
        emit AddressApprovedAdded(_identity, id);
    }

    function removeAddressFromApprovedList(address _identity) external onlyMaker {
        approved[_identity] = false;
        emit AddressApprovedRemoved(_identity);
    }
}
