pragma solidity ^0.8.39;

import "./Erc20.sol";
import "./Protocol.sol";

/// The maker's ERC-20 token, used to buy credits.
contract Zelk is ProtocolContract, Erc20 {
    constructor(Protocol memory protocol) ProtocolContract(protocol) Erc20("Zelk", "ZELK", 18) {}

    function mint(address _to, uint256 _value) external onlyMaker {
        create(_to, _value);
    }
}
