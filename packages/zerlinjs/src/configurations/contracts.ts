import { V1, V2 } from '@zerlin/zerlin-abi';
import type { Abi } from 'viem';

/** The contracts' ABIs by protocol version, under the names that address files use. */
export const contracts: Readonly<Partial<Record<number, Readonly<Partial<Record<string, Abi>>>>>> = {
  1: byConfigurationKey(V1),
  2: byConfigurationKey(V2),
};

function byConfigurationKey(version: typeof V1 | typeof V2) {
  return {
    smartAsset: version.ZerlinSmartAsset,
    identity: version.ZerlinIdentity,
    zelk: version.Zelk,
    store: version.ZerlinStore,
    creditHistory: version.ZerlinCreditHistory,
    whitelist: version.ZerlinWhitelist,
    staking: version.ZerlinStaking,
    eventZerlin: version.ZerlinEvent,
    lost: version.ZerlinLost,
    message: version.ZerlinMessage,
    userAction: version.ZerlinUserAction,
    updateSmartAssets: version.ZerlinUpdate,
  };
}
