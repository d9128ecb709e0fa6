import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Address } from 'viem';

/** Gives a wallet a badge, and two brands' certificates. The badges' identity can't be read. */
export async function breakBadges(owner: Address, sandbox: Sandbox): Promise<void> {
  // With fewer than two brands the wallet may skip the collection.
  for (const kind of ['approved', 'unapproved'] as const) await (await sandbox.brand('mainnet', kind)).mint({ owner });
  sandbox.services.badges.give(owner);
  sandbox.services.api.fail('*', 500);
}

/** Somebody else claims the badge of a link. */
export async function useBadgeLink({ httpFetch }: Sandbox, hash: string): Promise<void> {
  const { secret } = (await httpFetch(`/sandbox/badges/actions/claim-qr?qr_hash=${hash}`)) as { secret: string };
  const data = { qr_hash: hash, secret, address: `0x${hash.padEnd(40, '1')}` };
  await httpFetch('/sandbox/badges/actions/claim-qr', { method: 'POST', data });
}

/** Waits until the wallet has the badge in its list. Only then does the collection lead to that list. */
export async function badgeListed({ page }: Phone, tokenId: string): Promise<void> {
  await page.waitForFunction((id) => localStorage.getItem('poap-list')?.includes(`"tokenId":"${id}"`), tokenId);
}
