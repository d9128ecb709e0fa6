import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Credits bought and spent, by address and credit type. */
export const ZerlinCreditHistory = document(
  parseAbi([
    'function balanceOf(address _spender, uint256 _type) view returns (uint256 _totalCredits)',
    'event SetAddress(string _addressType, address _newAddress)',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
  ]),
);
