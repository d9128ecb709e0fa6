import type { Services } from '../../service.ts';
import type { WalletServices } from '../../wallet-services.ts';
import type { WalletCustomMethodService } from './wallet-custom-method-service.ts';

export type Methods = ReturnType<typeof createMethods>;

/** The public `wallet.methods`. Host apps rely on the names, on their order, and that there are no others. */
export function createMethods(services: WalletServices, own: WalletCustomMethodService) {
  const { accessTokenCreator, accessTokenValidator, authorizations, balances, certificates, events } = services;
  const { faucet, identities, lostAndStolen, messages, proofs } = services;
  return {
    requestZelk: faucet.requestZelk,
    requestPoa: faucet.requestPoa,
    cancelTransactions: services.blockchainUtils.cancelTransactions,

    reserveCertificateId: certificates.reserveCertificateId,
    createCertificate: certificates.customHydrateToken,
    createCertificatesBatch: certificates.customHydrateTokenBatch,
    createAndStoreCertificate: certificates.createAndStoreCertificate,
    getCertificate: certificates.getCertificate,
    getCertificateFromZerlinAccessToken: certificates.getCertificateFromZerlinAccessToken,
    destroyCertificate: certificates.destroyCertificate,
    recoverCertificate: certificates.recoverCertificate,
    getMyCertificates: certificates.getMyCertificates,
    getCertificatesId: certificates.getMyCertificateIds,
    getMyCertificatesGroupByIssuer: certificates.getMyCertificatesGroupByIssuer,

    getIdentity: identities.getSimpleIdentity,
    getIdentityByShortId: identities.getIdentityByShortId,

    createCertificateRequestOwnershipLink: certificates.createCertificateRequestOwnershipLink,
    createCertificateProofLink: proofs.createCertificateProofLink,
    createActionProofLink: proofs.createActionProofLink,
    getCertificateFromLink: certificates.getCertificateFromLink,
    isCertificateProofValid: proofs.isCertificateProofValid,
    isCertificateProofValidFromLink: proofs.isCertificateProofValidFromLink,
    isCertificateProofValidFromActionProofLink: proofs.isAuthURL,
    isCertificateOwnershipRequestable: certificates.isCertificateOwnershipRequestable,
    requestCertificateOwnership: certificates.requestCertificateOwnershipWithPassphrase,

    balanceOfZelk: balances.balanceOfZelk,
    balanceOfQent: balances.balanceOfQent,
    balanceOfPoa: balances.balanceOfPoa,
    balanceOfZelkReadable: balances.balanceOfZelkReadable,
    getCreditPrice: balances.getCreditPrice,
    approveStore: own.approveStore,
    buyCredits: own.buyCredits,
    balanceOfCredit: balances.balanceOfCredit,

    ownerOf: certificates.ownerOf,
    transfer: certificates.transfer,
    acceptZerlinEvent: events.acceptZerlinEvent,
    refuseZerlinEvent: events.refuseZerlinEvent,
    setMessageAuthorizationFor: authorizations.setMessageAuthorizationFor,
    getMessageSenders: authorizations.getMessageSenders,
    storeContentInRPCServer: certificates.storeContentInRPCServer,

    createZerlinEvent: events.createZerlinEvent,
    storeZerlinEvent: events.storeZerlinEventContentInRPCServer,
    createAndStoreZerlinEvent: events.createAndStoreZerlinEvent,

    getMyMessages: messages.getMyMessages,
    getAllMyMessageIds: messages.getAllMyMessageIds,
    getMessage: messages.getMessage,
    isMessageRead: messages.isMessageRead,
    createMessage: messages.createMessage,
    storeMessage: messages.storeMessageContentInRPCServer,
    createAndStoreMessage: messages.createAndStoreMessage,
    markAsRead: messages.markAsRead,

    diagnosis: services.diagnosis.diagnosis,

    createActionZerlinAccessTokenLink: accessTokenCreator.createActionZerlinAccessTokenLink,
    decodeZerlinAccessToken: accessTokenValidator.decodeZerlinAccessToken,
    createCertificateZerlinAccessToken: accessTokenCreator.createCertificateZerlinAccessToken,
    isCertificateZerlinAccessTokenValid: accessTokenValidator.isCertificateZerlinAccessTokenValid,
    isZerlinAccessTokenValid: accessTokenValidator.isZerlinAccessTokenValid,
    getZerlinAccessTokenJWT: accessTokenValidator.getZerlinAccessTokenJWT,
    createWalletAccessToken: accessTokenCreator.createWalletAccessToken,
    createAuthURL: proofs.createAuthURL,
    isAuthURL: proofs.isAuthURL,

    updateAndStoreCertificate: certificates.updateAndStoreCertificateContent,
    storeUpdateContentInRPCServer: certificates.storeUpdateContentInRPCServer,
    updateCertificate: certificates.updateCertificate,

    setMissingStatus: lostAndStolen.setMissingStatus,
    unsetMissingStatus: lostAndStolen.unsetMissingStatus,
    setStolenStatus: lostAndStolen.setStolenStatus,
    unsetStolenStatus: lostAndStolen.unsetStolenStatus,
    isMissing: lostAndStolen.isMissing,
    isStolen: lostAndStolen.isStolen,

    fetchGasPrice: services.gasStation.fetchGas,
  };
}

/** The public `wallet.passphrases`: what an app can ask about the passphrases of links, beside `wallet.methods`. */
export const createPassphraseMethods = ({ certificates, proofs }: Services<'certificates' | 'proofs'>) => ({
  isPassphraseCurrent: proofs.isPassphraseCurrent,
  isPassphraseReplaced: proofs.isPassphraseReplaced,
  prepareOwnershipRequest: certificates.prepareOwnershipRequest,
});
