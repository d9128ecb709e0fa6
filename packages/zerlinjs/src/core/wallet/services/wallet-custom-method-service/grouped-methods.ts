import type { Methods } from './methods.ts';
import type { WalletCustomMethodService } from './wallet-custom-method-service.ts';

/** The wallet's operations by theme, each called with one record of named parameters. */
export function groupMethods(methods: Methods, own: WalletCustomMethodService) {
  const proofChecks = {
    isCertificateProofValid: named(methods.isCertificateProofValid, 'certificateId', 'passphrase', 'zerlinAccessToken'),
    isCertificateProofValidFromLink: named(methods.isCertificateProofValidFromLink, 'proofLink'),
    isCertificateProofValidFromActionProofLink: named(methods.isAuthURL, 'actionProofLink'),
  };

  return {
    zelk: {
      faucet: methods.requestZelk,
      balance: named(methods.balanceOfZelk, 'address'),
    },
    poa: {
      balance: named(methods.balanceOfPoa, 'address'),
      faucet: methods.requestPoa,
    },
    credit: {
      buy: named(methods.buyCredits, 'creditType', 'quantity', 'receiver'),
      balance: named(methods.balanceOfCredit, 'creditType', 'address'),
      types: own.getCreditTypes,
    },
    identity: {
      fetch: named(methods.getIdentity, 'address', 'query'),
      getByShortId: named(methods.getIdentityByShortId, 'shortId'),
    },
    certificate: {
      fetch: {
        one: named(methods.getCertificate, 'certificateId', 'passphrase', 'query'),
        oneFromLink: named(methods.getCertificateFromLink, 'link', 'query'),
        oneFromZerlinAccessToken: named(methods.getCertificateFromZerlinAccessToken, 'zerlinAccessToken', 'query'),
        mine: {
          all: named(methods.getMyCertificates, 'query', 'verifyOwnership'),
          groupByIssuer: named(methods.getMyCertificatesGroupByIssuer, 'query'),
        },
      },
      creation: {
        create: methods.createCertificate,
        reserveId: named(methods.reserveCertificateId, 'certificateId'),
        createAndStore: named(methods.createAndStoreCertificate, 'data', 'urlOfRPCServer'),
        storeContent: named(methods.storeContentInRPCServer, 'certificateId', 'content', 'url'),
        batch: named(methods.createCertificatesBatch, 'datas'),
      },
      zerlinAccessToken: {
        create: named(methods.createActionZerlinAccessTokenLink, 'url', 'certificateId'),
        decode: named(methods.decodeZerlinAccessToken, 'zerlinAccessToken'),
        isZerlinAccessTokenValid: named(methods.isCertificateZerlinAccessTokenValid, 'zerlinAccessToken'),
        ...proofChecks,
      },
      proof: {
        createCertificateProofLink: named(methods.createCertificateProofLink, 'certificateId', 'passphrase'),
        createActionProofLink: named(methods.createActionProofLink, 'url', 'certificateId', 'passphrase'),
        ...proofChecks,
      },
      ownership: {
        destroy: named(methods.destroyCertificate, 'certificateId'),
        recover: named(methods.recoverCertificate, 'certificateId'),
        request: named(methods.requestCertificateOwnership, 'certificateId', 'passphrase'),
        isRequestable: named(methods.isCertificateOwnershipRequestable, 'certificateId', 'passphrase'),
        createRequestLink: named(methods.createCertificateRequestOwnershipLink, 'certificateId', 'passphrase'),
      },
    },
    zerlinEvent: {
      accept: named(methods.acceptZerlinEvent, 'eventId'),
      refuse: named(methods.refuseZerlinEvent, 'eventId'),
      setMessageAuthorization: named(
        methods.setMessageAuthorizationFor,
        'certificateId',
        'senderAddress',
        'isAuthorized',
      ),
      senders: methods.getMessageSenders,
      creation: {
        create: methods.createZerlinEvent,
        storeContent: named(methods.storeZerlinEvent, 'certificateId', 'zerlinEventId', 'content', 'url'),
        createAndStore: named(methods.createAndStoreZerlinEvent, 'data', 'urlOfRPC'),
      },
    },
    store: {
      approve: methods.approveStore,
    },
    advanced: {
      diagnosis: methods.diagnosis,
    },
    dMessage: {
      fetch: {
        mine: methods.getMyMessages,
        one: methods.getMessage,
      },
      creation: {
        send: named(methods.createAndStoreMessage, 'data', 'url'),
        storeContent: named(methods.storeMessage, 'messageId', 'content', 'url'),
        create: methods.createMessage,
        createAndStore: named(methods.createAndStoreMessage, 'data', 'url'),
      },
      markAsRead: named(methods.markAsRead, 'messageId'),
    },
  };
}

/** An operation's positional parameters as an object with optional named fields. */
type Named<Names extends readonly string[], Values extends readonly unknown[]> = {
  [Position in keyof Names & `${number}` as Names[Position]]?: Values[Position & keyof Values];
};

const named =
  <const Names extends readonly string[], Values extends unknown[], Result>(
    operation: (...values: Values) => Result,
    ...names: Names
  ) =>
  (parameters: Named<Names, Values> = {}): Result =>
    operation(...(names.map((name) => (parameters as Record<string, unknown>)[name]) as Values));
