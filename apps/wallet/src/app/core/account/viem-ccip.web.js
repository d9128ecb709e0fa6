// Takes the place of viem's `utils/ccip.js` in the web edition, whose first file would hold it. With that code a contract
// can send its readers on to another server. None of ours does, and the SDK would not follow (`ccipRead: false`).
export const offchainLookupSignature = '';
export const offchainLookupAbiItem = {};
export const offchainLookup = () => Promise.reject(new Error('Not in the web edition'));
export const ccipRequest = offchainLookup;
