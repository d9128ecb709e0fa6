/** Member names and list indices, from the document's root. */
export type Path = readonly (string | number)[];

/**
 * One group of values and its chain of hashes. Of value i, node 2i + 1 is the leaf and node 2i joins that leaf with all
 * that follows; one last node ends the chain. So node 0 stands for the whole group.
 */
export interface Recipe {
  path: Path;
  values: { index: number; value: unknown; nonce: string }[];
  nodes: { index: number; hash: string }[];
}

/** What is being hashed. */
export const MerkleHasherPosition = { VALUE: 0, LEAF: 1, NODE: 2 } as const;
export type MerkleHasherPosition = (typeof MerkleHasherPosition)[keyof typeof MerkleHasherPosition];

export interface MerkleOptions {
  hasher?: (value: unknown, path: Path, position: MerkleHasherPosition) => Promise<string> | string;
  /** The salt of the value at `path`. */
  noncer?: (path: Path) => Promise<string> | string;
}
