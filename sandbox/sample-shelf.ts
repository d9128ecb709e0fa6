import type { Network } from '@zerlin/deployment';
import type { Certificate } from './brand/brand.ts';
import type { Sample } from './brand/samples.ts';
import type { State } from './state.ts';

interface Chains {
  mint(network: Network, name: Sample): Promise<Certificate>;
  ownerOf(network: Network, id: number): Promise<unknown>;
}

/** The current sample certificate of each name and network. */
export class SampleShelf {
  readonly #chains: Chains;
  readonly #saved: Map<string, { certificate: Certificate; owner: unknown }>;
  readonly #current = new Map<string, Promise<Certificate>>();

  constructor(state: State, chains: Chains) {
    this.#chains = chains;
    this.#saved = state.map('samples');
  }

  /** The same certificate until it is replaced, claimed or not. */
  async get(network: Network, name: Sample): Promise<Certificate> {
    const key = `${network}/${name}`;
    return this.#current.get(key) ?? this.#saved.get(key)?.certificate ?? this.replaceIfClaimed(network, name);
  }

  replaceIfClaimed(network: Network, name: Sample): Promise<Certificate> {
    const key = `${network}/${name}`;
    const previous = this.#current.get(key);
    const next = (async () => {
      await previous?.catch(() => undefined); // two requests must not mint two
      const saved = this.#saved.get(key);
      if (saved && !(await this.isClaimed(network, name))) return saved.certificate;
      const certificate = await this.#chains.mint(network, name);
      this.#saved.set(key, { certificate, owner: await this.#chains.ownerOf(network, certificate.id) });
      return certificate;
    })();
    this.#current.set(key, next);
    return next;
  }

  /** Whether it has changed hands since it was minted. */
  async isClaimed(network: Network, name: Sample): Promise<boolean> {
    const saved = this.#saved.get(`${network}/${name}`);
    return !!saved && saved.owner !== (await this.#chains.ownerOf(network, saved.certificate.id));
  }
}
