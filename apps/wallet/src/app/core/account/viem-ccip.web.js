// Takes the place of viem's `utils/ccip.js` in the web edition, which would be read before the first passport. By it, a
// contract sends its readers on to another server. None of ours does, and the SDK never follows (`ccipRead`).
export const offchainLookupSignature = '';
export const offchainLookupAbiItem = {};
export const offchainLookup = () => Promise.reject(new Error('Not in the web edition'));
export const ccipRequest = offchainLookup;
