import { EventEmitter } from 'eventemitter3';
import type { IdentityDocument } from '../../../../models/documents.ts';
import type { IdentitySummary } from '../../../../models/identity.ts';
import type { ConsolidatedCertificateRequest } from '../../../../models/query.ts';
import { StoreNamespace } from '../../../../models/store.ts';
import { isUnset } from '../../../libs/addresses.ts';
import { isAuthentic } from '../../../libs/helpers.ts';
import {
  isIdentitySchemai18n,
  replaceLanguageIdentityContentWithFavUserLanguage,
} from '../../../libs/i18n-schema-language-manager.ts';
import { deferRejection } from '../../../libs/promise/defer-rejection.ts';
import { memoizeFetch } from '../../../libs/promise/memoize-fetch.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { setQueryParameter } from '../../../libs/url.ts';
import { Service } from '../../service.ts';
import { NoIdentityError } from '../zerlin-blockchain-proxy-service/zerlin-blockchain-proxy-service.ts';

export interface IdentityParameters {
  address: string;
  /** Only `issuer` and `advanced.languages` are used. */
  query?: ConsolidatedCertificateRequest;
}

type CheckedIdentity = Omit<IdentitySummary, 'isApproved' | 'isApprovalUnchecked'>;

/** Milliseconds after which an identity counts as unreadable. Its address is known all the same. */
const identityTimeout = 15_000;
/** Milliseconds for a second look at a document that is not authentic. Without an answer the first one counts. */
const secondLookTimeout = 3000;
/** Milliseconds after which the chain's last answer stands in for a new one. */
const approvalTimeout = 3000;
/** Milliseconds for which an approval is not asked for again: a list reads the same few brands many times. */
const approvalLifetime = 500;

/** Reads, verifies and caches the identities of brands, by address. */
export class IdentityService extends Service<
  'http' | 'authenticity' | 'chain' | 'contracts' | 'globalConfiguration' | 'cache' | 'proxy'
> {
  /** Emits the server's URL under the issuer's address, once the document that names it is read. */
  private readonly servers = new EventEmitter();

  readonly getSimpleIdentity = (
    address: string,
    issuer?: ConsolidatedCertificateRequest['issuer'],
  ): Promise<IdentitySummary> => this.getIdentity({ address, query: issuer ? { issuer } : undefined });

  /**
   * Never fails: an identity that can't be read is an empty one. The document comes from the cache, but the approval
   * is asked for each time, since the maker can withdraw it, unless `lastApproval` says otherwise.
   */
  readonly getIdentity = async (parameters: IdentityParameters): Promise<IdentitySummary> => {
    const { address, query } = parameters;
    const { lastApproval } = typeof query?.issuer === 'object' ? query.issuer : {};
    const last = lastApproval ? await this.lastApproval(address) : undefined;
    const ask = lastApproval === false ? this.askApproval : this.isApproved;
    const [identity, isApproved] = await Promise.all([
      this.getCheckedIdentity(parameters),
      last ?? ask(address).catch(() => undefined),
    ]);
    return {
      ...identity,
      ...(isApproved === undefined ? { isApproved: false, isApprovalUnchecked: true } : { isApproved }),
    };
  };

  /**
   * The URL of the issuer's server: empty if the identity names none, undefined without an identity. Fails if that can't
   * be read. Does not wait until the identity is checked: what the server sends has an imprint of its own.
   */
  readonly getServer = (parameters: IdentityParameters): Promise<string | undefined> =>
    new Promise((resolve, reject) => {
      const { address } = parameters;
      this.servers.once(address, resolve);
      this.getCheckedIdentity(parameters)
        .then(({ data, isUnchecked }) => {
          if (!data && isUnchecked) throw new Error(`The identity of ${address} could not be read`);
          resolve(data && (data.rpcEndpoint ?? ''));
        })
        .catch(reject)
        .finally(() => this.servers.off(address, resolve));
    });

  /** The identity without its approval. */
  private readonly getCheckedIdentity = async ({ address, query }: IdentityParameters): Promise<CheckedIdentity> => {
    const { cache, globalConfiguration } = this.services;
    const { issuer, advanced } = globalConfiguration.getMergedQuery(query);
    const { waitingIdentity, forceRefresh } = typeof issuer === 'object' ? issuer : {};
    if (waitingIdentity) console.warn('you are fetching waiting identity');

    // Nobody waits for it: the next read gets the new identity.
    this.renewIfReplaced(address).catch(() => undefined);
    const [namespace, fetch] = waitingIdentity
      ? [StoreNamespace.identityWaiting, this.fetchWaitingIdentity]
      : [StoreNamespace.identity, this.fetchIdentity];
    const identity = await cache.get(namespace, address, () => fetch(address), forceRefresh, { isKept: isAuthentic });

    if (!advanced?.languages || !identity.data || !isIdentitySchemai18n(identity.data)) return identity;
    // Return a copy: concurrent callers share `identity`.
    return { ...identity, data: replaceLanguageIdentityContentWithFavUserLanguage(identity.data, advanced.languages) };
  };

  /**
   * Asks once whether the brand has replaced the identity that is cached: it may also have moved its server. While the
   * new one can't be read, each read asks again. The chain is asked about many brands in one request.
   */
  private readonly renewIfReplaced = memoizeFetch(async (address: string): Promise<void> => {
    const { cache, chain, contracts } = this.services;
    const kept = await cache.find<CheckedIdentity>(StoreNamespace.identity, address, isAuthentic);
    if (!kept) return;
    const question = contracts.identityContract.methods.addressImprint(address);
    if (kept.imprint === (await chain.web3.callTogether(question).catch(() => question.call()))) return;
    const rules = { isKept: isAuthentic };
    const latest = await cache.get(StoreNamespace.identity, address, () => this.fetchIdentity(address), true, rules);
    if (!latest.isAuthentic) throw new Error(`The new identity of ${address} could not be read`);
  });

  /** Whether the maker approved the issuer when it was last asked. Only after a yes this costs no request. */
  readonly wasApproved = async (address: string): Promise<boolean> =>
    (await this.lastApproval(address)) || this.isApproved(address).catch(() => false);

  /** Undefined if the chain never answered. */
  private readonly lastApproval = (address: string): Promise<boolean | undefined> =>
    this.services.cache.find<boolean>(StoreNamespace.identityApproval, address, isBoolean);

  /** By the short name that the protocol gives to an approved issuer. */
  readonly getIdentityByShortId = async (shortId: string): Promise<IdentitySummary> => {
    const address = await this.services.contracts.identityContract.methods.addressFromId(shortId).call();
    return this.getIdentity({ address });
  };

  /** Uncached. */
  private readonly fetchIdentity = async (address: string): Promise<CheckedIdentity> => {
    const { contracts, proxy } = this.services;
    const { addressImprint, addressURI } = contracts.identityContract.methods;
    const imprint = deferRejection(addressImprint(address).call());
    const listed = proxy.getAddressURI(address).catch((error: unknown) => {
      if (error instanceof NoIdentityError) return '';
      throw error;
    });
    const identity = await this.read(address, listed, imprint);
    if (identity.isAuthentic || identity.isUnchecked) return identity;
    // The indexing service may have lost the identity, or list only a former one. The chain names the present one.
    const ask = async () => (isUnset(await imprint) ? listed : addressURI(address).call());
    const current = deferRejection(withTimeout(identityTimeout, ask()));
    const isSame = (await current.catch(() => undefined)) === (await listed);
    return isSame ? identity : this.read(address, current, imprint);
  };

  /** The identity that the issuer submitted for validation, else its current one. */
  private readonly fetchWaitingIdentity = async (address: string): Promise<CheckedIdentity> => {
    const { waitingURI, waitingImprint } = this.services.contracts.identityContract.methods;
    const imprint = deferRejection(waitingImprint(address).call());
    const identity = await this.read(address, waitingURI(address).call(), imprint, 'waiting identity');
    return identity.data ? identity : this.fetchIdentity(address);
  };

  private async read(
    address: string,
    uri: Promise<string>,
    registered: Promise<string>,
    wanted = 'identity',
  ): Promise<CheckedIdentity> {
    const { http, authenticity, cache } = this.services;
    const { servers } = this;
    const nothing = { address, data: undefined, isAuthentic: false, imprint: undefined };
    // Nobody waits for it, but the phone may be offline when the approval is needed.
    void this.isApproved(address).catch(() => undefined);
    const identity = await withTimeout(identityTimeout, uri.then(readDocument)).catch(() => {
      console.warn(`# ${address} # does not have ${wanted} uri or identity`);
      return { ...nothing, isUnchecked: true };
    });
    if (identity.isAuthentic || identity.isUnchecked || isUnset(identity.imprint)) return identity;
    // A CDN can have kept a former document for hours. For another query it asks the server.
    const renewed = setQueryParameter(await uri, 'imprint', await registered);
    const latest = await withTimeout(secondLookTimeout, readDocument(renewed)).catch(() => undefined);
    return latest?.isAuthentic ? latest : identity;

    async function readDocument(publishedAt: string): Promise<CheckedIdentity> {
      if (!publishedAt) return nothing;
      const document = (await cache.unlessTooLarge(publishedAt, () =>
        http.fetchDocument(publishedAt),
      )) as IdentityDocument;
      if (typeof document?.rpcEndpoint === 'string') servers.emit(address, document.rpcEndpoint);
      const imprint = await registered;
      return { ...(await authenticity.verify(document, imprint)), imprint, address };
    }
  }

  /** The chain's last answer holds while it can't be asked. Fails if it never answered. */
  private readonly isApproved = memoizeFetch(async (address: string): Promise<boolean> => {
    const asked = deferRejection(this.askApproval(address));
    const last = await this.lastApproval(address);
    return last === undefined ? asked : withTimeout(approvalTimeout, asked).catch(() => last);
  }, approvalLifetime);

  /** Fails if the chain does not answer. */
  private readonly askApproval = (address: string): Promise<boolean> => {
    const { cache, contracts } = this.services;
    const ask = () => contracts.identityContract.methods.addressIsApproved(address).call();
    const asked = cache.get(StoreNamespace.identityApproval, address, ask, true, { isKept: isBoolean });
    return withTimeout(identityTimeout, asked);
  };
}

const isBoolean = (value: unknown): boolean => typeof value === 'boolean';
