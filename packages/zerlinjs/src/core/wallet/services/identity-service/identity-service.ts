import type { ReadMethod } from '../../../../models/contracts.ts';
import type { IdentityDocument } from '../../../../models/documents.ts';
import type { IdentitySummary } from '../../../../models/identity.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import {
  isIdentitySchemai18n,
  replaceLanguageIdentityContentWithFavUserLanguage,
} from '../../../libs/i18n-schema-language-manager.ts';
import { cacheIfComplete } from '../../../libs/promise/cache-if-complete.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import { Service } from '../../service.ts';

export interface IdentityParameters {
  address: string;
  /** Only `issuer` and `advanced.languages` are used. */
  query?: ConsolidatedCertificateRequest;
}

/** Reads, verifies and caches the identities of brands, by address. */
export class IdentityService extends Service<
  'http' | 'authenticity' | 'contracts' | 'globalConfiguration' | 'cache' | 'proxy'
> {
  readonly getSimpleIdentity = (
    address: string,
    issuer?: ConsolidatedCertificateRequest['issuer'],
  ): Promise<IdentitySummary> => this.getIdentity({ address, query: issuer ? { issuer } : undefined });

  /** Never fails: an identity that can't be read is an empty one. */
  readonly getIdentity = async ({ address, query }: IdentityParameters): Promise<IdentitySummary> => {
    const { issuer, advanced } = this.services.globalConfiguration.getMergedQuery(query);
    const { waitingIdentity, forceRefresh } = typeof issuer === 'object' ? issuer : {};
    if (waitingIdentity) console.warn('you are fetching waiting identity');

    const [namespace, fetch] = waitingIdentity
      ? [StoreNamespace.identityWaiting, this.fetchWaitingIdentity]
      : [StoreNamespace.identity, this.fetchIdentity];
    const identity = await cacheIfComplete(
      () => fetch(address),
      // A failing server may give an outdated document, which must not replace the cached identity.
      ({ isAuthentic }) => !forceRefresh || isAuthentic,
      (read) => this.services.cache.get(namespace, address, read, forceRefresh),
    ).catch(() => unreadable(address));

    if (!advanced?.languages || !identity.data || !isIdentitySchemai18n(identity.data)) return identity;
    // Return a copy: concurrent callers share `identity`.
    return { ...identity, data: replaceLanguageIdentityContentWithFavUserLanguage(identity.data, advanced.languages) };
  };

  /** By the short name that the protocol gives to an approved issuer. */
  readonly getIdentityByShortId = async (shortId: string): Promise<IdentitySummary> => {
    const address = await this.services.contracts.identityContract.methods.addressFromId(shortId).call();
    return this.getIdentity({ address });
  };

  /** Uncached. Rejects with an empty identity when it can't be read. */
  readonly fetchIdentity = async (address: string): Promise<IdentitySummary> => {
    const { addressImprint } = this.services.contracts.identityContract.methods;
    const identity = await this.read(address, this.services.proxy.getAddressURI(address), addressImprint).catch(() => {
      console.warn(`# ${address} # does not have identity uri or identity`);
    });
    return identity ?? Promise.reject(unreadable(address));
  };

  /** The identity that the issuer submitted for validation, else its current one. */
  readonly fetchWaitingIdentity = async (address: string): Promise<IdentitySummary> => {
    const { waitingURI, waitingImprint } = this.services.contracts.identityContract.methods;
    const identity = await this.read(address, waitingURI(address).call(), waitingImprint).catch(() => {
      console.warn(`# ${address} # does not have waiting identity uri or identity`);
    });
    return identity ?? this.fetchIdentity(address);
  };

  private async read(
    address: string,
    uri: Promise<string>,
    readImprint: (address: string) => ReadMethod<string>,
  ): Promise<IdentitySummary | undefined> {
    const { contracts, http, authenticity } = this.services;
    const registered = deferRejection(readImprint(address).call());
    const approved = deferRejection(contracts.identityContract.methods.addressIsApproved(address).call());

    const publishedAt = await uri;
    if (!publishedAt) return undefined;
    const document = (await http.fetch(publishedAt)) as IdentityDocument;
    const imprint = await registered;
    return { ...(await authenticity.verify(document, imprint)), isApproved: await approved, imprint, address };
  }
}

const unreadable = (address: string): IdentitySummary => ({
  data: undefined,
  isAuthentic: false,
  isApproved: false,
  imprint: undefined,
  address,
});
