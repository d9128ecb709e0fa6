pragma solidity ^0.8.39;

import "./Erc20.sol";

/// A token that has nothing to do with the protocol. Anybody may mint.
contract PlainErc20 is Erc20 {
    constructor(string memory _name, string memory _symbol, uint8 _decimals) Erc20(_name, _symbol, _decimals) {}

    function mint(address _to, uint256 _value) external {
        create(_to, _value);
    }
}

/// NFTs that have nothing to do with the protocol. Anybody may mint. The token-gated rooms are such NFTs.
contract PlainErc721 {
    event Transfer(address indexed _from, address indexed _to, uint256 indexed _tokenId);

    string public name;
    string public symbol;
    mapping(address => uint256) public balanceOf;
    mapping(uint256 => string) public tokenURI;
    mapping(uint256 => address) private owners;

    constructor(string memory _name, string memory _symbol) {
        name = _name;
        symbol = _symbol;
    }

    function ownerOf(uint256 _tokenId) public view returns (address _owner) {
        _owner = owners[_tokenId];
        require(_owner != address(0), "there is no such token");
    }

    function mint(address _to, uint256 _tokenId, string calldata _uri) external {
        require(owners[_tokenId] == address(0), "this token id is taken");
        tokenURI[_tokenId] = _uri;
        move(address(0), _to, _tokenId);
    }

    function transferFrom(address _from, address _to, uint256 _tokenId) external {
        require(msg.sender == ownerOf(_tokenId) && _from == msg.sender, "only the token's owner may do this");
        balanceOf[_from]--;
        move(_from, _to, _tokenId);
    }

    function move(address _from, address _to, uint256 _tokenId) private {
        owners[_tokenId] = _to;
        balanceOf[_to]++;
        emit Transfer(_from, _to, _tokenId);
    }
}
