import { Injectable } from '@angular/core';
import type { CertificateLink, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';

/** A link proves the ownership, or gives it to whoever opens the link. */
export type GivenLinkType = 'proof' | 'transfer';

const minute = 60_000;

/** For how many milliseconds a link is shown again, and what its passphrase is for. */
const kinds = {
  proof: { lifetime: 12 * 60 * minute, purpose: 'proof' },
  transfer: { lifetime: 15 * minute, purpose: 'request' },
} as const;

interface GivenLink {
  type: GivenLinkType;
  creation: Promise<CertificateLink>;
  /** Set once the chain has confirmed it. `at` is a `Date.now()`, which goes on while the phone sleeps. */
  confirmed?: { link: string; at: number };
}

/**
 * The last links that an owner has given out. A new link makes the one before invalid, also for a buyer who has just
 * scanned it, so an owner who opens the code again gets the same one. The passphrases are kept in memory only.
 */
@Injectable({ providedIn: 'root' })
export class GivenLinks {
  private readonly links = new Map<string, GivenLink>();

  /** The last link of this type if the chain still holds it, or else a new one. Rejects if the chain can't be asked. */
  async showOrCreate(
    type: GivenLinkType,
    wallet: ZerlinWallet,
    certificateId: ZerlinTokenId,
    create: () => Promise<CertificateLink>,
  ): Promise<CertificateLink> {
    const key = [type, wallet.address, wallet.configuration.networkName, certificateId].join();
    const last = this.links.get(key);
    if (last && isFresh(last)) {
      const link = await last.creation;
      const { purpose } = kinds[type];
      if (await wallet.passphrases.isPassphraseCurrent(certificateId, link.passphrase, purpose)) return link;
      const newer = this.links.get(key); // of a dialog that was opened meanwhile
      if (newer && newer !== last) return newer.creation;
    }

    const given: GivenLink = { type, creation: create() };
    this.links.set(key, given);
    try {
      const created = await given.creation;
      given.confirmed = { link: created.link, at: Date.now() };
      return created;
    } catch (error) {
      if (this.links.get(key) === given) this.links.delete(key);
      throw error;
    }
  }

  /** Call it for each link that is sent. A transfer is then not shown again: its owner takes it back by a new one. */
  markAsSent(link: string): void {
    for (const [key, { type, confirmed }] of this.links) {
      if (type === 'transfer' && confirmed?.link === link) this.links.delete(key);
    }
  }

  clear(): void {
    this.links.clear();
  }
}

function isFresh({ type, confirmed }: GivenLink): boolean {
  if (!confirmed) return true; // another transaction would make it invalid at once
  const age = Date.now() - confirmed.at; // negative if somebody has set the clock back
  return age >= 0 && age < kinds[type].lifetime;
}
