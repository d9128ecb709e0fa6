export const getChainName = (id: number): string => `unknown chain (${id})`;
