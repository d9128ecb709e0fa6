import { MerkleHasherPosition, type MerkleOptions, type Path, type Recipe } from './recipe.ts';

/** Hashes the values of one group into a chain, so that some can be shown and proven without the others. */
export class Merkle {
  private readonly hasher: Required<MerkleOptions>['hasher'];
  private readonly noncer: Required<MerkleOptions>['noncer'];

  constructor({ hasher = (value) => value as string, noncer = () => '' }: MerkleOptions = {}) {
    this.hasher = hasher;
    this.noncer = noncer;
  }

  hash(value: unknown, path: Path, position: MerkleHasherPosition): Promise<string> | string {
    return this.hasher(value, path, position);
  }

  nonce(path: Path): Promise<string> | string {
    return this.noncer(path);
  }

  /** The full recipe of `values`. */
  async notarize(values: readonly unknown[], prefix: Path = []): Promise<Recipe> {
    const end = [...prefix, values.length];
    let hash = await this.hash(await this.nonce(end), end, MerkleHasherPosition.NODE);
    const recipe: Recipe = { path: prefix, values: [], nodes: [{ index: 2 * values.length, hash }] };
    for (let index = values.length - 1; index >= 0; index--) {
      const path = [...prefix, index];
      const value = values[index];
      const nonce = await this.nonce(path);
      const leaf = await this.leaf(value, nonce, path);
      hash = await this.hash(leaf + hash, path, MerkleHasherPosition.NODE);
      recipe.values.push({ index, value, nonce });
      recipe.nodes.push({ index: 2 * index + 1, hash: leaf }, { index: 2 * index, hash });
    }
    recipe.values.reverse();
    recipe.nodes.reverse();
    return recipe;
  }

  /** Keeps the values at `positions` and, of the others, what it takes to compute the root. */
  disclose(recipe: Recipe, positions: readonly number[]): Recipe {
    const shown = new Set(positions);
    const end = Math.max(-1, ...positions) + 1;
    return {
      path: recipe.path,
      values: recipe.values.filter(({ index }) => shown.has(index)),
      nodes: recipe.nodes.filter(
        ({ index }) => index === 2 * end || (index < 2 * end && index % 2 === 1 && !shown.has((index - 1) / 2)),
      ),
    };
  }

  /** The root, or null if the recipe holds too little to compute it. */
  async imprint(recipe: Recipe): Promise<string | null> {
    const hashes = new Map<number, string>();
    for (const { index, hash } of recipe.nodes) {
      if (!hashes.has(index)) hashes.set(index, hash);
    }
    for (const { index, value, nonce } of recipe.values) {
      hashes.set(2 * index + 1, await this.leaf(value, nonce, [...recipe.path, index]));
    }
    for (let index = Math.max(...hashes.keys()); index >= 2; index -= 2) {
      const node = hashes.get(index);
      const leaf = hashes.get(index - 1);
      if (node !== undefined && leaf !== undefined) {
        const path = [...recipe.path, index / 2 - 1];
        hashes.set(index - 2, await this.hash(leaf + node, path, MerkleHasherPosition.NODE));
      }
    }
    return hashes.get(0) ?? null;
  }

  private async leaf(value: unknown, nonce: string, path: Path): Promise<string> {
    return this.hash(
      (await this.hash(value, path, MerkleHasherPosition.VALUE)) + nonce,
      path,
      MerkleHasherPosition.LEAF,
    );
  }
}
