import { parseAbi } from 'viem';
import { document } from '../document.ts';

/** Staking of the maker's token. */
export const ZerlinStaking = document(
  parseAbi([
    'constructor(address _stakingToken)',
    'event newStake(uint256 _amount, address staker)',
    'event OwnershipTransferred(address indexed previousOwner, address indexed newOwner)',
    'event Staked(address indexed user, uint256 amount, uint256 total, bytes data)',
    'event Unstaked(address indexed user, uint256 amount, uint256 total, bytes data)',
  ]),
);
