/*
 * Checks that the sandbox's contracts match the published ABIs of both protocol versions. Each ABI
 * is turned into a map of readable signatures, and the maps are compared member by member, so a
 * failure shows the two signatures as text.
 */
import { V1, V2 } from '@zerlin/zerlin-abi';
import type { Abi, AbiParameter } from 'viem';
import { expect, it } from 'vitest';
import { compiledContracts } from './compile.ts';
import { contractNames } from './deploy.ts';

// The wallet calls none of these, so the sandbox's contracts may omit them.
const unused = [
  ...['approve/2', 'getApproved/1', 'isApprovedForAll/2', 'setApprovalForAll/2', 'safeTransferFrom/4'],
  ...['supportsInterface/1', 'tokenByIndex/1', 'totalSupply/0', 'canDestroy/2', 'canTransfer/3'],
  ...['acceptedToken/0', 'creditHistory/0', 'nonFungibleRegistry/0', 'zerlinEvent/0', 'zerlinMessage/0'],
  ...['zerlinUpdate/0', 'authorizedMintAddress/0', 'setAuthorizedMintAddress/1'],
];

/**
 * Gives text such as `address indexed _to, uint256`. The filter drops a missing `indexed` or an
 * empty name, which would leave stray spaces.
 */
const formatParameters = (parameters: readonly (AbiParameter & { indexed?: boolean })[]): string =>
  parameters.map(({ type, name, indexed }) => [type, indexed && 'indexed', name].filter(Boolean).join(' ')).join(', ');

/** The signatures of an ABI's functions and events, keyed by name and number of inputs. */
function signatures(abi: Abi): Map<string, string> {
  const named = abi.filter((entry) => entry.type === 'function' || entry.type === 'event');
  return new Map(
    named.map((entry) => {
      // Events have no outputs, so they get no `returns` part.
      const result = 'outputs' in entry ? ` returns (${formatParameters(entry.outputs)})` : '';
      return [
        `${entry.name}/${entry.inputs.length}`,
        `${entry.type} ${entry.name}(${formatParameters(entry.inputs)})${result}`,
      ];
    }),
  );
}

it.each([
  { version: 'V1', documents: V1 },
  { version: 'V2', documents: V2 },
])('The contracts of version $version have the interfaces that the wallet knows', async ({ version, documents }) => {
  const compiled = await compiledContracts();

  for (const name of Object.values(contractNames)) {
    // A contract common to both versions is compiled under its plain name; otherwise the version
    // is appended, as in `ZerlinStoreV1`.
    const contract = signatures((compiled[name] ?? compiled[name + version]!).abi);
    for (const [member, signature] of signatures(documents[name])) {
      // Events and unused functions may be absent, but one that is present must still match
      // exactly.
      const mayLack = signature.startsWith('event') || unused.includes(member);
      if (!mayLack || contract.has(member)) expect(contract.get(member), `${name}.${member}`).toBe(signature);
    }
  }
});
