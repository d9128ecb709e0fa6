import { deployment } from '@zerlin/deployment';

/** In gwei. */
export interface GasPrices {
  blockNumber?: number;
  safeLow: number;
  standard: number;
  fast: number;
  fastest: number;
}

export interface GasStation {
  url: string;
  /** Applied in order to convert the reply to `GasPrices`. */
  modifiers?: ((reply: never) => unknown)[];
}

interface PricesInTenths {
  blockNum: number;
  safeLow: number;
  average: number;
  fast: number;
  fastest: number;
}

const { ethereum, polygon, testnet, mainnet } = deployment.gasStations;

/** By chain id. */
export const CHAIN_GAS_STATION_V1: Readonly<Record<string, GasStation>> = {
  1: { url: `${ethereum}/api/ethgasAPI.json?`, modifiers: [fromTenths] },
  80001: { url: polygon },
  137: { url: `${polygon}/V1` },
  77: { url: `${testnet}/gasStation/testnet.json` },
  99: { url: `${mainnet}/gasStation/mainnet.json` },
};

function fromTenths({ blockNum, safeLow, average, fast, fastest }: PricesInTenths): GasPrices {
  return {
    blockNumber: blockNum,
    safeLow: tenth(safeLow),
    standard: tenth(average),
    fast: tenth(fast),
    fastest: tenth(fastest),
  };
}

/** Shifts the decimal point, because dividing by 10 can add a floating-point error. */
const tenth = (price: number): number => Number(`${price}e-1`);
