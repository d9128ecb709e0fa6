import { expect, it } from 'vitest';
import { termsOf } from './session-terms';

const ask = (chains: string[] | undefined, methods: string[], events: string[] = []) => ({ chains, methods, events });

it('grants exactly what is required, and passes the optional over', () => {
  const eip155 = ask(['eip155:1', 'eip155:137'], ['personal_sign', 'wallet_switchEthereumChain'], ['chainChanged']);
  const optionalNamespaces = { eip155: ask(['eip155:99'], ['eth_sign']) };

  expect(termsOf({ requiredNamespaces: { eip155 }, optionalNamespaces })).toMatchObject({
    namespaces: { eip155 },
    canApprove: true,
  });
});

it('grants what it can of the optional when nothing is required', () => {
  const wishes = ['eth_sendTransaction', 'wallet_addEthereumChain', 'eth_signTypedData_v4'];
  const optionalNamespaces = {
    eip155: ask(['eip155:137', 'eip155:10'], wishes, ['accountsChanged']),
    'eip155:1': ask(undefined, ['personal_sign']),
    solana: ask(['solana:5eykt'], ['solana_signMessage']),
  };

  expect(termsOf({ requiredNamespaces: {}, optionalNamespaces })).toEqual({
    namespaces: {
      eip155: ask(['eip155:137'], ['eth_sendTransaction', 'eth_signTypedData_v4'], ['accountsChanged']),
      'eip155:1': ask(['eip155:1'], ['personal_sign']),
    },
    methods: ['eth_sendTransaction', 'eth_signTypedData_v4', 'personal_sign'],
    chains: ['eip155:137', 'eip155:1'],
    unsupportedMethods: [],
    unsupportedChains: [],
    canApprove: true,
  });
});

it('lets an app that only wants the address connect', () => {
  expect(termsOf({ optionalNamespaces: { eip155: ask(['eip155:1'], []) } }).canApprove).toBe(true);
});

it.each([
  ['required', { eip155: ask(['eip155:1'], ['eth_signTypedData_v4']) }, ['eth_signTypedData_v4'], []],
  ['required', { eip155: ask(['eip155:1', 'eip155:5'], []) }, [], ['eip155:5']],
  ['required', { 'cosmos:hub': ask(undefined, []) }, [], ['cosmos:hub']],
  ['required', { eip155: ask(undefined, []) }, [], ['eip155']],
  ['optional', { eip155: ask(['eip155:10'], ['personal_sign']) }, [], ['eip155:10']],
  ['optional', { eip155: ask(['eip155:1'], ['wallet_scanQRCode']) }, ['wallet_scanQRCode'], []],
  ['optional', {}, [], []],
])('cannot agree to the %s %j', (kind, namespaces, unsupportedMethods, unsupportedChains) => {
  const terms = termsOf({ [`${kind}Namespaces`]: namespaces });
  expect(terms).toMatchObject({ canApprove: false, unsupportedMethods, unsupportedChains });
});

it.each([[{ eip155: { chains: 'eip155:1', methods: [], events: [] } }], [{ eip155: null }], ['eip155']])(
  'throws for the malformed %j',
  (requiredNamespaces) => {
    expect(() => termsOf({ requiredNamespaces })).toThrow();
  },
);
