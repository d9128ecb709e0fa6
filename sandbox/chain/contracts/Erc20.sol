pragma solidity ^0.8.39;

/// An ERC-20 token; who may mint is left to its heirs.
abstract contract Erc20 {
    event Transfer(address indexed _from, address indexed _to, uint256 _value);
    event Approval(address indexed _owner, address indexed _spender, uint256 _value);

    string public name;
    string public symbol;
    uint8 public immutable decimals;
    uint256 public totalSupply;
    mapping(address => uint256) private balances;
    mapping(address => mapping(address => uint256)) private allowances;

    constructor(string memory _name, string memory _symbol, uint8 _decimals) {
        name = _name;
        symbol = _symbol;
        decimals = _decimals;
    }

    function balanceOf(address _owner) external view returns (uint256 _balance) {
        return balances[_owner];
    }

    function allowance(address _owner, address _spender) external view returns (uint256 _remaining) {
        return allowances[_owner][_spender];
    }

    function approve(address _spender, uint256 _value) external returns (bool _success) {
        allowances[msg.sender][_spender] = _value;
        emit Approval(msg.sender, _spender, _value);
        return true;
    }

    function transfer(address _to, uint256 _value) external returns (bool _success) {
        move(msg.sender, _to, _value);
        return true;
    }

    function transferFrom(address _from, address _to, uint256 _value) external returns (bool _success) {
        require(allowances[_from][msg.sender] >= _value, "more than the owner allows");
        allowances[_from][msg.sender] -= _value;
        move(_from, _to, _value);
        return true;
    }

    function create(address _to, uint256 _value) internal {
        totalSupply += _value;
        balances[_to] += _value;
        emit Transfer(address(0), _to, _value);
    }

    function move(address _from, address _to, uint256 _value) private {
        require(balances[_from] >= _value, "not enough tokens");
        balances[_from] -= _value;
        balances[_to] += _value;
        emit Transfer(_from, _to, _value);
    }
}
