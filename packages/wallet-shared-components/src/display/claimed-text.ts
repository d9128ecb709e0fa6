/** The translation key of what a new owner reads. Only a genuine product is called unique. */
export const claimedText = (isGenuine: boolean): string =>
  isGenuine ? 'CertificateInfos.claimCongrat.description' : 'requestOwnershipModal.successMessage';
