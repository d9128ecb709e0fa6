pragma solidity ^0.8.39;

import "./Protocol.sol";

/// The credits that issuers hold: type 0 pays for certificates, 1 for messages, 2 for events, 3 for updates.
contract ZerlinCreditHistory is ProtocolContract {
    mapping(address => mapping(uint256 => uint256)) private credits;

    constructor(Protocol memory protocol) ProtocolContract(protocol) {}

    function balanceOf(address _spender, uint256 _type) external view returns (uint256 _totalCredits) {
        return credits[_spender][_type];
    }

    function addCredits(address _spender, uint256 _type, uint256 _quantity) external {
        require(msg.sender == store || msg.sender == maker, "only the store and the maker give credits");
        credits[_spender][_type] += _quantity;
    }

    function consumeCredit(address _spender, uint256 _type) external onlyStore {
        require(credits[_spender][_type] > 0, "no credit of this type");
        credits[_spender][_type]--;
    }
}
