export { layerCounts, type IconClass } from '../font/icons.ts';
