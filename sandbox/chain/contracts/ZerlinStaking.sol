pragma solidity ^0.8.39;

import "./Protocol.sol";

/// An empty contract: staking is unused, but the SDK expects its address.
contract ZerlinStaking is ProtocolContract {
    constructor(Protocol memory protocol) ProtocolContract(protocol) {}
}
