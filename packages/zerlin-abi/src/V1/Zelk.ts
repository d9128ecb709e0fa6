import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** The maker's token, an ERC-20. */
export const Zelk = document(
  parseAbi([
    'constructor()',
    'function allowance(address _owner, address _spender) view returns (uint256 _remaining)',
    'function approve(address _spender, uint256 _value) returns (bool _success)',
    'function balanceOf(address _owner) view returns (uint256 _balance)',
    'function decimals() view returns (uint8)',
    'function name() view returns (string)',
    'function supportsInterface(bytes4 _interfaceID) view returns (bool)',
    'function symbol() view returns (string)',
    'function totalSupply() view returns (uint256)',
    'function transfer(address _to, uint256 _value) returns (bool _success)',
    'function transferFrom(address _from, address _to, uint256 _value) returns (bool _success)',
    'event Transfer(address indexed _from, address indexed _to, uint256 _value)',
    'event Approval(address indexed _owner, address indexed _spender, uint256 _value)',
  ]),
);
