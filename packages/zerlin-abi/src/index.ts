/** The contracts' ABIs by protocol version. They must match the deployed contracts exactly. */
export * as V1 from './V1/index.ts';
export * as V2 from './V2/index.ts';
