import { V1 } from '@zerlin/zerlin-abi';

export const erc20ABI = V1.Zelk;

/** An ERC-721 that can be enumerated and whose tokens have an issuer: both certificates and rooms. */
export const erc721ABI = V1.ZerlinSmartAsset;
