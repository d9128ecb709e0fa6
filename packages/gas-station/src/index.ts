export { CHAIN_GAS_STATION_V1, type GasPrices, type GasStation } from './chain-gas-stations.ts';
export { fetchGasStation } from './fetch-gas-station.ts';
export { retryExecFactory } from './retry.ts';
