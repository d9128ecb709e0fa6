import * as v from 'valibot';
import { supportedMethods } from '../signing/wallet-connect-request-handler.service';

/** The chains that WalletConnect 2 can use, as CAIP-2 ids. */
export const SupportedChain = {
  ETHEREUM: 'eip155:1',
  SOKOL: 'eip155:77',
  POA: 'eip155:99',
  POLYGON: 'eip155:137',
  MUMBAI: 'eip155:80001',
} as const;

export const getSupportedChains = (): string[] => Object.values(SupportedChain);

/** What an app may require. */
export const getSupportedMethods = (): string[] => [...supportedMethods];

/** What the wallet carries out, and grants to an app that requires nothing. */
export const servedMethods = [
  'eth_sendTransaction',
  'eth_sign',
  'eth_signTransaction',
  'eth_signTypedData',
  'eth_signTypedData_v3',
  'eth_signTypedData_v4',
  'personal_sign',
] as const;

export type ServedMethod = (typeof servedMethods)[number];

export const isServed = (method: string): method is ServedMethod =>
  (servedMethods as readonly string[]).includes(method);

interface Namespace {
  chains: string[];
  methods: string[];
  events: string[];
}

type Namespaces = Record<string, Namespace>;

export interface SessionTerms {
  /** What the app gets if the user agrees. */
  namespaces: Namespaces;
  methods: string[];
  chains: string[];
  unsupportedMethods: string[];
  unsupportedChains: string[];
  canApprove: boolean;
}

const texts = v.array(v.string());
const NamespacesAsSent = v.nullish(
  v.record(v.string(), v.object({ chains: v.nullish(texts), methods: texts, events: texts })),
  {},
);

/**
 * Either all that the app requires or nothing. Newer apps require nothing and list their wishes as optional: they get
 * those that the wallet can fulfil.
 */
export function termsOf(proposal: { requiredNamespaces?: unknown; optionalNamespaces?: unknown }): SessionTerms {
  const required = readNamespaces(proposal.requiredNamespaces);
  if (Object.keys(required).length) return judge(required, getSupportedMethods());

  const optional = readNamespaces(proposal.optionalNamespaces);
  const possible = Object.entries(optional).flatMap(([key, { chains, methods, events }]) => {
    const possibleChains = chains.filter(isSupported);
    const possibleMethods = methods.filter(isServed);
    if (!possibleChains.length || (methods.length && !possibleMethods.length)) return [];
    return [[key, { chains: possibleChains, methods: possibleMethods, events }] as const];
  });
  return judge(possible.length ? Object.fromEntries(possible) : optional, servedMethods);
}

const isSupported = (chain: string): boolean => getSupportedChains().includes(chain);

function judge(namespaces: Namespaces, possibleMethods: readonly string[]): SessionTerms {
  const asked = Object.values(namespaces);
  const methods = asked.flatMap((namespace) => namespace.methods);
  const chains = asked.flatMap((namespace) => namespace.chains);
  const unsupportedMethods = methods.filter((method) => !possibleMethods.includes(method));
  const unsupportedChains = chains.filter((chain) => !isSupported(chain));
  const canApprove = chains.length > 0 && !unsupportedMethods.length && !unsupportedChains.length;
  return { namespaces, methods, chains, unsupportedMethods, unsupportedChains, canApprove };
}

function readNamespaces(sent: unknown): Namespaces {
  const namespaces = Object.entries(v.parse(NamespacesAsSent, sent));
  return Object.fromEntries(
    namespaces.map(([key, { chains, methods, events }]) => {
      // A key can itself be the chain: "eip155:1".
      const isChain = key.includes(':') || !chains?.length;
      return [key, { chains: isChain ? [key] : chains, methods, events }];
    }),
  );
}
