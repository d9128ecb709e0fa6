pragma solidity ^0.8.39;

import "./Protocol.sol";

/// Nobody stakes here, but every wallet wants to find the contract.
contract ZerlinStaking is Member {
    constructor(Protocol memory protocol) Member(protocol) {}
}
