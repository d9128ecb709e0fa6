export { Merkle } from './merkle.ts';
export { MerkleHasherPosition, type MerkleOptions, type Path, type Recipe } from './recipe.ts';
