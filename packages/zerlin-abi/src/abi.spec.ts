import {
  encodeAbiParameters,
  encodeEventTopics,
  encodeFunctionData,
  parseEventLogs,
  zeroAddress,
  zeroHash,
} from 'viem';
import { describe, expect, it } from 'vitest';
import { V1, V2 } from './index.ts';

describe('The interfaces of the contracts', () => {
  it('tell the two requests for a certificate apart by the number of arguments', () => {
    const request = [1n, zeroHash, false, zeroAddress, '0x'] as const;
    const selector = (args: typeof request | readonly [...typeof request, `0x${string}`]) =>
      encodeFunctionData({ abi: V2.ZerlinStore, functionName: 'requestToken', args }).slice(0, 10);

    expect(selector(request)).not.toBe(selector([...request, zeroAddress]));
  });

  it('read a registered key alike from both versions, though one keeps the certificate in the topics', () => {
    const key = '0x00000000000000000000000000000000000000AA';
    const values = { _tokenId: 7n, _encryptedTokenKey: key, _enable: true, _tokenType: 2n } as const;
    const ofAccess = [{ type: 'address' }, { type: 'bool' }, { type: 'uint256' }] as const;
    const asLog = (topics: unknown, data: `0x${string}`) => [{ topics, data }] as never;

    const [old] = parseEventLogs({
      abi: V1.ZerlinSmartAsset,
      logs: asLog(
        encodeEventTopics({ abi: V1.ZerlinSmartAsset, eventName: 'TokenAccessAdded' }),
        encodeAbiParameters([{ type: 'uint256' }, ...ofAccess], [7n, key, true, 2n]),
      ),
    });
    const [recent] = parseEventLogs({
      abi: V2.ZerlinSmartAsset,
      logs: asLog(
        encodeEventTopics({ abi: V2.ZerlinSmartAsset, eventName: 'TokenAccessAdded', args: { _tokenId: 7n } }),
        encodeAbiParameters(ofAccess, [key, true, 2n]),
      ),
    });

    expect(old!.args).toEqual(values);
    expect(recent!.args).toEqual(values);
  });
});
