import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { IdentityDocument } from '@zerlin/zerlinjs';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { parseDocument } from '@zerlin/zerlinjs/document';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import type { ChainType } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { checksumAddress } from '../../core/helpers/checksum-address';
import { urlOf } from '../../core/helpers/url-of';
import { fetchBoundedText, fetchReply, parseReply, validEntriesOf } from '../../core/platform/requests';
import { ConfirmedTransfersService } from './confirmed-transfers.service';
import {
  ContractEventLog,
  IndexedIdentity,
  ProxyMessageRef,
  TokenSummary,
  certificateSummaryFromTokenSummary,
  type MultichainCertificateSummary,
} from './indexing-records';

/** Identities by issuer address, then by network. */
type Identities = Map<string, Map<string, IdentityDocument>>;

const identitiesLifetime = 90_000;

/** For requests that hold up other work: a list waits for its identities, and a poll for the one before. */
const shortTimeout = 10_000;

/** In bytes, of an identity on all networks. Its issuer, and so anybody, has written it. */
const longestIdentity = 8_000_000;

const url = (...segments: string[]): string => urlOf(environment.blockchainProxy.base, ...segments);

/** The maker's indexing API: what all networks of a chain type hold for an address. Only identities are cached. */
@Injectable({ providedIn: 'root' })
export class ZerlinBlockchainProxyService {
  private readonly confirmed = inject(ConfirmedTransfersService);
  private readonly http = inject(HttpClient);
  private issuerIdentitiesCache: Identities = new Map();
  private identitiesCacheExpiration = 0;

  /** In the API's order. A certificate whose issuer's identity can't be read has no identity `data`. */
  async getCertificates(chainType: ChainType, owner: string): Promise<MultichainCertificateSummary[]> {
    const tokens = await this.getTokens(chainType, owner);
    const identities = await this.retrieveIdentities(tokens);
    return tokens.map((token) =>
      certificateSummaryFromTokenSummary(token, identities.get(token.issuer)?.get(token.network)),
    );
  }

  /** By checksummed issuer address. */
  async getCertificatesGroupedByIssuer(
    chainType: ChainType,
    owner: string,
  ): Promise<Record<string, MultichainCertificateSummary[]>> {
    const groups: Record<string, MultichainCertificateSummary[]> = {};
    for (const certificate of await this.getCertificates(chainType, owner)) {
      (groups[certificate.issuer.identity.address] ??= []).push(certificate);
    }
    return groups;
  }

  /**
   * The owned certificates without their issuers' identities, in one request. Issuers are checksummed. What the chain has
   * confirmed to this phone holds before the API knows of it.
   */
  async getTokens(chainType: ChainType, owner: string): Promise<TokenSummary[]> {
    const listed = filterValidCertificates(await this.listOwned(chainType, owner));
    const tokens = await this.confirmed.correct(chainType, owner, listed);
    const issuers = new Set(tokens.map(({ issuer }) => issuer));
    const checksummed = new Map([...issuers].map((issuer) => [issuer, checksumAddress(issuer)]));
    return tokens.map((token) => ({ ...token, issuer: checksummed.get(token.issuer)! }));
  }

  /** As the API lists them, which may be behind the chain. Includes the certificates that the wallet can't show. */
  listOwned(chainType: ChainType, owner: string): Promise<unknown[]> {
    return fetchReply(v.array(v.unknown()), this.http.get(url('multichain', chainType, 'nft', owner, 'list')));
  }

  /** The issuer's identity on `polygon`, else on its first network. Empty if that one could not be read. */
  async getIdentity(issuer: string): Promise<IdentityDocument> {
    const cached = this.currentIdentities().get(issuer);
    const identities = cached?.size ? cached : await this.fetchAndCacheIdentitiesOf(issuer);
    const identity = identities.get('polygon') ?? [...identities.values()][0];
    if (!identity) throw new Error('Identity not found');
    return identity;
  }

  async getMessages(chainType: ChainType, address: string): Promise<ProxyMessageRef[]> {
    const request = this.http.get(url('multichain', chainType, 'dmessage', address, 'list'));
    return fetchReply(validEntriesOf(ProxyMessageRef), request);
  }

  /** `filters` takes `returnValues.<argument>`, with addresses checksummed, and `createdAfter`, an ISO time. */
  async getEvents(
    chainType: ChainType,
    contractName: string,
    eventName: string,
    filters: Record<string, string> = {},
  ): Promise<ContractEventLog[]> {
    const { body, headers } = await firstValueFrom(
      this.http.get(url('multichain', chainType, 'contract', contractName, eventName), {
        params: filters,
        observe: 'response',
        timeout: shortTimeout,
      }),
    );
    serverClock.learn(headers.get('date'));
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

  private async fetchAndCacheIdentitiesOf(issuer: string): Promise<Map<string, IdentityDocument>> {
    const cache = this.issuerIdentitiesCache;
    const networks = Object.keys(await this.readDocument(v.looseObject({}), issuer));
    const read = await Promise.all(networks.map((network) => this.fetchIdentity(network, issuer)));
    const identities = new Map(networks.map((network, index) => [network, read[index] ?? {}]));
    if (read.every(Boolean)) cache.set(issuer, identities);
    return identities;
  }

  private async retrieveIdentities(tokens: readonly TokenSummary[]): Promise<Identities> {
    const cache = this.currentIdentities();
    const pairs = new Map(tokens.map((token) => [`${token.network}/${token.issuer}`, token]));
    const reads = [...pairs.values()].map(async ({ issuer, network }) => {
      const identity = cache.get(issuer)?.get(network) ?? (await this.fetchIdentity(network, issuer));
      if (identity) cache.set(issuer, (cache.get(issuer) ?? new Map()).set(network, identity));
    });
    await Promise.all(reads);

    // An issuer with an identity on `polygon` shows that one on every network.
    for (const identities of cache.values()) {
      const onPolygon = identities.get('polygon');
      if (onPolygon) for (const network of identities.keys()) identities.set(network, onPolygon);
    }
    return cache;
  }

  private async fetchIdentity(network: string, issuer: string): Promise<IdentityDocument | undefined> {
    try {
      return await this.readDocument(IndexedIdentity, network, issuer);
    } catch (error) {
      console.warn(`Could not retrieve one or more identity for issuer ${issuer}`, error);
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
