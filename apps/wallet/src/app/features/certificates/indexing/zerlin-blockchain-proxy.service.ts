import { HttpClient, HttpEventType } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { IdentityDocument } from '@zerlin/zerlinjs';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { parseDocument } from '@zerlin/zerlinjs/document';
import { filter, firstValueFrom, tap, throwError, timeout } from 'rxjs';
import * as v from 'valibot';
import type { ChainType } from '../../../../config/chain-types';
import { environment } from '../../../../environments/environment';
import { checksumAddress } from '../../../core/helpers/checksum-address';
import { urlOf } from '../../../core/helpers/url-of';
import { UnreachableError, isOutage, isRefusal } from '../../../core/platform/failures';
import { fetchBoundedText, fetchReply, parseReply, validEntriesOf } from '../../../core/platform/requests';
import {
  ContractEventLog,
  IndexedIdentity,
  KnownNetwork,
  ProxyMessageRef,
  TokenSummary,
  certificateSummaryFromTokenSummary,
  type MultichainCertificateSummary,
} from './indexing-records';

/** Identities by issuer address, then by network. Null if the issuer has none there, undefined if it can't be read. */
type Identities = Map<string, Map<Network, IdentityDocument | null | undefined>>;

export interface ListedCertificates {
  tokens: TokenSummary[];
  /** Whether the wallet also owns what it can't show. */
  hasOthers: boolean;
}

export interface IndexedIssuer {
  network: Network;
  data?: IdentityDocument;
}

const identitiesLifetime = 90_000;

/** For requests that hold up other work: a list waits for its identities, and a poll for the one before. */
const shortTimeout = 10_000;

/** Milliseconds without a byte after which a list of events, however long it may take, is given up. */
const longestSilence = 30_000;

/** In bytes, of an identity on all networks. Its issuer, and so anybody, has written it. */
const longestIdentity = 8_000_000;

const url = (...segments: string[]): string => urlOf(environment.blockchainProxy.base, ...segments);

/** The maker's indexing API: what all networks of a chain type hold for an address. Only identities are cached. */
@Injectable({ providedIn: 'root' })
export class ZerlinBlockchainProxyService {
  private readonly http = inject(HttpClient);
  private issuerIdentitiesCache: Identities = new Map();
  private identitiesCacheExpiration = 0;

  /** As the API lists them, which may be behind the chain. Issuers are checksummed. */
  async listOwned(chainType: ChainType, owner: string): Promise<ListedCertificates> {
    const request = this.http.get(url('multichain', chainType, 'nft', owner, 'list'));
    const listed = await fetchReply(v.array(v.unknown()), request);
    const tokens = filterValidCertificates(listed);
    const issuers = new Set(tokens.map(({ issuer }) => issuer));
    const checksummed = new Map([...issuers].map((issuer) => [issuer, checksumAddress(issuer)]));
    return {
      tokens: tokens.map((token) => ({ ...token, issuer: checksummed.get(token.issuer)! })),
      hasOthers: tokens.length < listed.length,
    };
  }

  /** In the same order. Only a certificate whose issuer's identity can't be read has no identity `data`. */
  async withIdentities(tokens: readonly TokenSummary[]): Promise<MultichainCertificateSummary[]> {
    const identities = await this.retrieveIdentities(tokens);
    return tokens.map((token) => {
      const ofIssuer = identities.get(token.issuer);
      // An issuer with an identity on `polygon` shows that one on every network.
      const identity = ofIssuer?.get('polygon') ?? ofIssuer?.get(token.network);
      const isPolygonUnread = ofIssuer?.has('polygon') && ofIssuer.get('polygon') === undefined;
      const hasNone = identity === null && !isPolygonUnread;
      return certificateSummaryFromTokenSummary(token, hasNone ? {} : (identity ?? undefined));
    });
  }

  /** The issuer's identity on each network that it has one on. One that could not be read has no `data`. */
  async getIdentities(issuer: string): Promise<IndexedIssuer[]> {
    const cache = this.currentIdentities();
    const listed = Object.keys(await this.readDocument(v.looseObject({}), issuer));
    const networks = listed.filter((network) => v.is(KnownNetwork, network));
    if (!networks.length) throw new Error('Identity not found');
    return Promise.all(
      networks.map(async (network) => ({ network, data: await this.readIdentity(cache, issuer, network) })),
    );
  }

  /** So that "Try again" asks the server, and not the cache, after an identity of which nothing could be shown. */
  forgetIdentities(issuer: string): void {
    this.issuerIdentitiesCache.delete(issuer);
  }

  async getMessages(chainType: ChainType, address: string): Promise<ProxyMessageRef[]> {
    const request = this.http.get(url('multichain', chainType, 'dmessage', address, 'list'));
    return fetchReply(validEntriesOf(ProxyMessageRef), request);
  }

  /**
   * `filters` takes `returnValues.<argument>`, with addresses checksummed, and `createdAfter`, an ISO time. With a long
   * `time`, the request still ends soon if nothing comes.
   */
  async getEvents(
    chainType: ChainType,
    contractName: string,
    eventName: string,
    filters: Record<string, string> = {},
    time = shortTimeout,
  ): Promise<ContractEventLog[]> {
    const { body } = await firstValueFrom(
      this.http
        .get(url('multichain', chainType, 'contract', contractName, eventName), {
          params: filters,
          observe: 'events',
          reportDownloadProgress: true,
          timeout: time,
          cache: 'no-store', // or the browser lets a request wait for an earlier one to the same address
        })
        .pipe(
          timeout({ each: longestSilence, with: () => throwError(() => new UnreachableError()) }),
          tap((event) => {
            // Not after the body, which can take minutes.
            if (event.type === HttpEventType.ResponseHeader && event.ok) serverClock.learn(event.headers.get('date'));
          }),
          filter((event) => event.type === HttpEventType.Response),
        ),
    );
    return parseReply(validEntriesOf(ContractEventLog), body);
  }

  /** The cache is dropped whole when it expires. A read that is under way keeps the cache that it started with. */
  private currentIdentities(): Identities {
    if (this.identitiesCacheExpiration < Date.now()) {
      this.issuerIdentitiesCache = new Map();
      this.identitiesCacheExpiration = Date.now() + identitiesLifetime;
    }
    return this.issuerIdentitiesCache;
  }

  private async retrieveIdentities(tokens: readonly TokenSummary[]): Promise<Identities> {
    const cache = this.currentIdentities();
    const pairs = new Map(tokens.map((token) => [`${token.network}/${token.issuer}`, token]));
    await Promise.all([...pairs.values()].map(({ issuer, network }) => this.readIdentity(cache, issuer, network)));
    return cache;
  }

  private async readIdentity(
    cache: Identities,
    issuer: string,
    network: Network,
  ): Promise<IdentityDocument | undefined> {
    const known = cache.get(issuer)?.get(network);
    if (known) return known;
    const keep = (identity: IdentityDocument | null | undefined) =>
      cache.set(issuer, (cache.get(issuer) ?? new Map<Network, typeof identity>()).set(network, identity));
    try {
      const identity = await this.readDocument(IndexedIdentity, network, issuer);
      keep(identity);
      return identity;
    } catch (error) {
      console.warn(`Could not retrieve one or more identity for issuer ${issuer}`, error);
      const isLacking = isRefusal(error) && !isOutage(error); // the server says that there is none
      keep(isLacking ? null : cache.get(issuer)?.get(network)); // another read may have got it meanwhile
      return undefined;
    }
  }

  private async readDocument<Schema extends v.GenericSchema>(schema: Schema, ...path: string[]) {
    const options = { longestReply: longestIdentity, timeout: shortTimeout };
    const request = fetchBoundedText(this.http, url('identity', ...path), options);
    return parseReply(schema, parseDocument(await firstValueFrom(request)));
  }
}

function filterValidCertificates(listed: unknown[]): TokenSummary[] {
  const tokens = v.parse(validEntriesOf(TokenSummary), listed);
  if (tokens.length < listed.length) {
    console.warn(
      'Some certificates were filtered out because they are not supported by the multichain wallet: ' +
        'their issuer, tokenId or network is missing or invalid',
    );
  }
  return tokens;
}
