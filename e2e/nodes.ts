import type { Sandbox } from '@zerlin/sandbox';

export const blockOf = async ({ chain }: Sandbox): Promise<bigint> =>
  BigInt((await (await chain('mainnet')).answer('eth_blockNumber', [])) as string);

/** Until it is healed, the node knows nothing of what has happened since `block`: by default, from now on. */
export async function fallBehind(sandbox: Sandbox, block?: bigint): Promise<() => void> {
  const last = block ?? (await blockOf(sandbox));
  const { front, ...chain } = await sandbox
    .chain('mainnet')
    .then((it) => ({ answer: it.answer.bind(it), front: it.front }));
  front.fail('eth_blockNumber', () => `0x${last.toString(16)}`);
  front.fail('eth_call', ({ body }) => {
    const { method, params } = body as { method: string; params: [unknown, string?] };
    const [call, asked = 'latest'] = params;
    if (asked.startsWith('0x') && BigInt(asked) > last) throw new Error('header not found');
    return chain.answer(method, [call, `0x${last.toString(16)}`]);
  });
  return () => front.heal();
}
