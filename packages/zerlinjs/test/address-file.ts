import type { ContractAddressFile } from '../src/models/configuration.ts';

/** A fake address file, with no chain behind it. */
export const addressFile: ContractAddressFile = {
  contractAdresses: Object.fromEntries(
    ['smartAsset', 'identity', 'zelk', 'store', 'creditHistory', 'whitelist', 'staking'].map((key, position) => [
      key,
      address(position + 1),
    ]),
  ),
  httpProvider: '/node',
  gasStation: '/gas',
  chainId: 77,
};

export function address(number: number): string {
  return `0x${number.toString(16).padStart(40, '0')}`;
}
