import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** The registry of issuers: each identity's URL, its imprint, and whether the maker approved it. */
export const ZerlinIdentity = document(
  parseAbi([
    'constructor(address _newBouncerAddress, address _newValidatorAddress)',
    'function addressFromId(bytes3 _id) view returns (address _identity)',
    'function addressImprint(address _identity) view returns (bytes32 _imprint)',
    'function addressIsApproved(address _identity) view returns (bool _isApproved)',
    'function addressURI(address _identity) view returns (string _uri)',
    'function waitingImprint(address _identity) view returns (bytes32 _waitingImprint)',
    'function waitingURI(address _identity) view returns (string _waitingUri)',
    'event AddressApprovedAdded(address _newIdentity, bytes3 _addressId)',
    'event AddressApprovedRemoved(address _newIdentity)',
    'event URIUpdated(address _identity, string _uri, bytes32 _imprint)',
    'event URIValidate(address _identity, string _uri, bytes32 _imprint)',
    'event IdentityCompromised(address _identity, uint256 _compromiseDate)',
    'event SetAddress(string _addressType, address _newAddress)',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
  ]),
);
