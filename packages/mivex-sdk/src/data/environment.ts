import { deployment } from '@zerlin/deployment';

export interface Environment {
  /** Base URL of the directory server. */
  bouncerURL: string;
  /** Its JSON-RPC endpoint. */
  bouncerRPCURL: string;
  /** JSON-RPC node of the chain that holds the room contract. */
  defaultProvider: string;
  roomContractAddress: string;
  /** Decimal text. */
  chainId: string;
}

export type EnvironmentName = keyof typeof environment;

const { directories } = deployment.rooms;
const { contracts, nodes } = deployment.roomChains;

/** The room contract by chain id. */
export const ContractAddresses: Readonly<Partial<Record<string, string>>> = contracts;

export const environment = {
  test: environmentOf('test', 80001),
  dev: environmentOf('dev', 80001),
  uat: environmentOf('uat', 80001),
  prod: environmentOf('prod', 137),
};

function environmentOf(name: keyof typeof directories, chainId: keyof typeof nodes): Environment {
  return {
    bouncerURL: directories[name],
    bouncerRPCURL: `${directories[name]}/mivex/rpc`,
    defaultProvider: nodes[chainId],
    roomContractAddress: contracts[chainId],
    chainId: String(chainId),
  };
}
