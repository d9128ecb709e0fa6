import { randomBytes } from 'node:crypto';
import { deployment, type Network } from '@zerlin/deployment';
import { isAddress } from 'viem';
import type { Brand } from '../brand/brand.ts';
import type { MediaAddress } from '../brand/identities.ts';
import { Service } from '../server.ts';
import type { State } from '../state.ts';

type BadgeEvent = ReturnType<typeof openDay>;

/** A claim link, and the badge that it becomes once it has an owner. */
interface Badge {
  tokenId: string;
  secret: string;
  event: BadgeEvent;
  owner?: string;
  created_date?: string;
  /** When its claim entered the queue, in milliseconds. */
  queuedAt?: number;
}

interface ClaimLink {
  link: string;
  hash: string;
  tokenId: string;
  event: BadgeEvent;
}

const openDay = (media: MediaAddress) => ({
  id: 1891,
  fancy_id: 'workshop-open-day',
  name: 'Open day at the workshop',
  description: 'For those who came to the valley and watched a movement being put together.',
  image_url: media('square-logo.svg?initials=OD'),
  event_url: deployment.brandWebsite,
  start_date: '14-Jun-2025',
  end_date: '15-Jun-2025',
});

const usualQueueTime = 2000;

const notFound = (): Response => Response.json({ message: 'There is no such badge' }, { status: 404 });
const refused = (message: string): Response => Response.json({ message }, { status: 400 });

/** The attendance badges' API: claim links, claims and the badges of an address. */
export class BadgeService extends Service {
  /** By the hash of the claim link. The token id is also the id of the claim's queue message. */
  readonly #badges: Map<string, Badge>;
  readonly #media: MediaAddress;

  /** Milliseconds for which a claim waits in the queue. It also holds for the claims that are waiting. */
  queueTime = usualQueueTime;

  constructor(state: State, media: MediaAddress) {
    super();
    this.#badges = state.map('badges');
    this.#media = media;
    this.on('GET', '/actions/claim-qr', ({ query }) => {
      const qr_hash = query.get('qr_hash') ?? '';
      const badge = this.#badges.get(qr_hash);
      if (!badge) return notFound();
      const { tokenId: id, secret, event, owner: beneficiary, created_date } = badge;
      return { id, qr_hash, secret, claimed: Boolean(beneficiary), beneficiary, event, created_date };
    });
    this.on('POST', '/actions/claim-qr', ({ body }) => {
      const { qr_hash = '', secret, address = '' } = body as Record<string, string | undefined>;
      const badge = this.#badges.get(qr_hash);
      if (!badge) return notFound();
      if (secret !== badge.secret || !isAddress(address)) return refused('The secret or the address is wrong');
      if (badge.owner || this.#ofEvent(address, badge.event.id)) return refused('This badge is already claimed');
      this.#assign(qr_hash, address, Date.now());
      return { queue_uid: badge.tokenId };
    });
    this.on('GET', '/queue-message/:id', ({ params }) => {
      const badge = [...this.#badges.values()].find(({ tokenId }) => tokenId === params['id']);
      return badge?.queuedAt ? { status: this.#isQueued(badge) ? 'IN_PROCESS' : 'FINISH' } : notFound();
    });
    this.on(
      'GET',
      '/token/:tokenId',
      ({ params }) => this.#claimed().find(({ tokenId }) => tokenId === params['tokenId']) ?? notFound(),
    );
    this.on('GET', '/actions/scan/:address', ({ params }) => this.#ownedBy(params['address']!));
    this.on(
      'GET',
      '/actions/scan/:address/:eventId',
      ({ params }) => this.#ofEvent(params['address']!, Number(params['eventId'])) ?? notFound(),
    );
  }

  /** Makes a link that claims one badge. `event` replaces members of the sample event. */
  claimLink(event: Partial<BadgeEvent> = {}): ClaimLink {
    const hash = randomBytes(4).toString('hex');
    const tokenId = String(this.#badges.size + 1);
    const secret = randomBytes(16).toString('hex');
    this.#badges.set(hash, { tokenId, secret, event: { ...openDay(this.#media), ...event } });
    return this.#linkOf(hash);
  }

  /** A link that nobody has used yet, for the visitors of the samples page. */
  unusedLink(): ClaimLink {
    const hash = [...this.#badges.keys()].find((each) => !this.#badges.get(each)!.owner);
    return hash ? this.#linkOf(hash) : this.claimLink();
  }

  /** Gives an address a badge, and returns its token id. */
  give(owner: string, event?: Partial<BadgeEvent>): string {
    const { hash, tokenId } = this.claimLink(event);
    this.#assign(hash, owner);
    return tokenId;
  }

  override calm(): void {
    super.calm();
    this.queueTime = usualQueueTime;
  }

  #linkOf(hash: string): ClaimLink {
    const { tokenId, event } = this.#badges.get(hash)!;
    return { link: `https://${deployment.badgeLinkHost}/claim/${hash}`, hash, tokenId, event };
  }

  #assign(hash: string, owner: string, queuedAt?: number): void {
    this.#badges.set(hash, { ...this.#badges.get(hash)!, owner, created_date: new Date().toISOString(), queuedAt });
  }

  #isQueued({ queuedAt = -Infinity }: Badge): boolean {
    return Date.now() < queuedAt + this.queueTime;
  }

  #claimed(): Omit<Badge, 'secret' | 'queuedAt'>[] {
    return [...this.#badges.values()]
      .filter((badge) => badge.owner && !this.#isQueued(badge))
      .map(({ tokenId, event, owner, created_date }) => ({ tokenId, event, owner, created_date }));
  }

  #ownedBy(address: string) {
    return this.#claimed().filter(({ owner }) => owner!.toLowerCase() === address.toLowerCase());
  }

  #ofEvent(address: string, eventId: number) {
    return this.#ownedBy(address).find(({ event }) => event.id === eventId);
  }
}

const badgeIssuer = '0x773211AaCfde8782Ba241fddb471925B4A41d209';

/**
 * The maker's identity API. It knows the identity under which badges are shown as a collection, and the brands that the
 * maker works with on each network.
 */
export function identityApi(media: MediaAddress, partnersOn: (network: Network) => Promise<Brand[]>): Service {
  const picture = (type: string, file: string, look = 'main=%236b5bb5&dark=%233b2f78&light=%23a79bdd') => ({
    type,
    url: media(`${file}.svg?name=POAP&initials=P&${look}`),
  });
  const identity = {
    $schema: `${deployment.services.schemas}/version1/ZerlinIdentity-i18n.json`,
    name: 'POAP',
    description: 'Badges of the events that you have been to.',
    pictures: [
      picture('brandLogoSquare', 'square-logo'),
      picture('brandLogoHeader', 'logo', ''),
      picture('brandLogoHeaderReversed', 'logo', 'main=white'),
      picture('brandItemBackgroundPicture', 'paper', ''),
      picture('certificateBackgroundPicture', 'workshop'),
    ],
    externalContents: [{ type: 'website', title: 'About badges', url: deployment.makerWebsite, order: 1 }],
    socialmedia: [],
  };
  return new Service()
    .on('GET', '/identity/:network/identities', async ({ params }) => {
      const partners = await partnersOn(params['network'] as Network);
      return partners.map(({ account, identity }) => ({ address: account.address, data: identity }));
    })
    .on('GET', '/identity/:network/:address', ({ params }) =>
      params['network'] === 'polygon' && params['address'] === badgeIssuer
        ? identity
        : Response.json('There is no such identity', { status: 404 }),
    );
}
