import { Merkle, type MerkleOptions, type Path, type Recipe } from '@quillon/merkle';
import { sha } from '@quillon/utils';
import { cloneObject, keyOf, member, readPath, stepPaths, toString, writePath } from './data.ts';
import { canImprintDirectly, imprintDirectly } from './direct-imprint.ts';
import { countValues, propertyNames, type SchemaNode } from './schema.ts';

export interface CertConfiguration extends MerkleOptions {
  schema: SchemaNode;
}

/** A value of the document, or the root of a whole group of values. */
interface Prop {
  path: Path;
  key: string;
  value: unknown;
}

interface Group {
  path: Path;
  props: Prop[];
}

/** By name. Not a `Map`: groups named like a list index must come first, as in the imprints on the chain. */
type Groups = Record<string, Group>;

const byKey = (a: { key: string }, b: { key: string }): number => (a.key < b.key ? -1 : a.key > b.key ? 1 : 0);

/** Computes a document's imprint: one hash over every value that the schema names. */
export class Cert {
  private readonly schema: SchemaNode;
  private readonly merkle: Merkle;
  private readonly hasOwnHashes: boolean;

  constructor({ schema, ...options }: CertConfiguration) {
    this.schema = schema;
    this.hasOwnHashes = Boolean(options.hasher ?? options.noncer);
    this.merkle = new Merkle({
      hasher: (value) => sha(256, toString(value)),
      noncer: (path) => sha(256, keyOf(path)),
      ...options,
    });
  }

  static getInstance(configuration: CertConfiguration): Cert {
    return new Cert(configuration);
  }

  /** 64 hexadecimal digits. */
  async imprint(document: unknown): Promise<string> {
    if (!this.hasOwnHashes && canImprintDirectly(this.schema)) return imprintDirectly(this.schema, document);
    const [first] = await this.notarize(document);
    return first!.nodes[0]!.hash;
  }

  async notarize(document: unknown): Promise<Recipe[]> {
    return (await this.buildRecipes(document)).map(({ recipe }) => recipe);
  }

  /** The recipes that prove the values at `paths` and show no others. */
  async disclose(document: unknown, paths: readonly Path[]): Promise<Recipe[]> {
    const shown = new Set(stepPaths(paths).map(keyOf));
    const recipes = await this.buildRecipes(document);
    return recipes
      .filter(({ recipe }) => shown.has(keyOf(recipe.path)))
      .map(({ recipe, props }) =>
        this.merkle.disclose(
          recipe,
          props.flatMap(({ key }, position) => (shown.has(key) ? position : [])),
        ),
      );
  }

  /** The imprint that disclosed recipes lead to, or null if they don't fit the disclosed document. */
  async calculate(document: unknown, recipes: readonly Recipe[]): Promise<string | null> {
    try {
      return this.checkDataInclusion(document, recipes) ? await this.imprintRecipes(recipes) : null;
    } catch {
      return null;
    }
  }

  /** The document with the values at `paths` alone. */
  expose(document: unknown, paths: readonly Path[]): unknown {
    if (paths.some((path) => !path.length)) return cloneObject(document);
    const exposed = {};
    for (const path of paths) writePath(path, readPath(path, document), exposed);
    return cloneObject(exposed);
  }

  private buildProps(document: unknown): Prop[] {
    countValues(this.schema, document); // refuses one that is too large
    return this.buildSchemaProps(document, this.schema, []);
  }

  private buildSchemaProps(value: unknown, node: SchemaNode, path: Path): Prop[] {
    if (node.type === 'array') {
      if (value && !Array.isArray(value)) throw new Error(`The document has no list at "${keyOf(path)}"`);
      const items = ((value || []) as unknown[]).flatMap((item, index) =>
        this.buildSchemaProps(item, node.items ?? this.schema, [...path, index]),
      );
      return items.length ? items : [{ path, key: keyOf(path), value: undefined }];
    }
    if (node.type === 'object') {
      return propertyNames(node).flatMap((name) =>
        this.buildSchemaProps(member(value, name), node.properties![name]!, [...path, name]),
      );
    }
    return [{ path, key: keyOf(path), value }];
  }

  /** The groups in recipe order, each with the values that lie directly in it. */
  private buildPropGroups(props: readonly Prop[]): Groups {
    const groups = Object.create(null) as Groups;
    for (const prop of [...props].sort(byKey)) {
      const path = prop.path.slice(0, -1);
      const key = keyOf(path);
      for (let depth = 0; !groups[key]; depth++) {
        const around = path.slice(0, depth);
        groups[keyOf(around)] ??= { path: around, props: [] };
      }
      groups[key].props.push(prop);
    }
    return groups;
  }

  /** Makes every group's recipe, the inner groups first, and its root a value of the group around it. */
  private async buildCompoundProps(groups: Groups): Promise<Record<string, Recipe>> {
    const recipes = Object.create(null) as Record<string, Recipe>;
    for (const key of Object.keys(groups).sort().reverse()) {
      const { path, props } = groups[key]!;
      // Peers hash the members in text order (0, 1, 10, 2): sorting them as numbers breaks the imprints on the chain.
      const values = props.sort(byKey).map(({ value }) => value);
      const recipe = await this.merkle.notarize(values, path);
      recipes[key] = recipe;
      if (key) groups[keyOf(path.slice(0, -1))]!.props.push({ path, key, value: recipe.nodes[0]!.hash });
    }
    return recipes;
  }

  private async buildRecipes(document: unknown): Promise<{ recipe: Recipe; props: Prop[] }[]> {
    if (this.schema.type !== 'object' && this.schema.type !== 'array') {
      throw new Error('The schema describes neither an object nor a list');
    }
    const groups = this.buildPropGroups(this.buildProps(document));
    const recipes = await this.buildCompoundProps(groups);
    const keys = Object.keys(groups);
    if (!keys.length) throw new Error('The schema names no value');
    return keys.map((key) => ({ recipe: recipes[key]!, props: groups[key]!.props }));
  }

  /** Whether every value of the document is the one that the recipes hold. */
  private checkDataInclusion(document: unknown, recipes: readonly Recipe[]): boolean {
    return this.buildProps(document).every(({ path, value }) => {
      if (value === undefined) return true;
      const group = keyOf(path.slice(0, -1));
      const recipe = recipes.find((candidate) => keyOf(candidate.path) === group);
      const position = this.getPathIndexes(path).at(-1);
      const entry = recipe?.values.find(({ index }) => index === position);
      return (
        recipe !== undefined && (!entry || (entry.value === value && (value === null || typeof value !== 'object')))
      );
    });
  }

  private async imprintRecipes(recipes: readonly Recipe[]): Promise<string> {
    const copies = new Map(recipes.map((recipe) => [keyOf(recipe.path), { ...recipe }]));
    for (const recipe of [...copies.values()].sort((a, b) => b.path.length - a.path.length)) {
      const hash = (await this.merkle.imprint(recipe)) ?? '';
      if (!recipe.path.length) return hash;
      const around = recipe.path.slice(0, -1);
      const parent = copies.get(keyOf(around));
      const index = this.getPathIndexes(recipe.path).at(-1);
      if (parent && index !== undefined) {
        const nonce = await this.merkle.nonce([...around, index]);
        parent.values = [...parent.values.filter((entry) => entry.index !== index), { index, value: hash, nonce }];
      }
    }
    return this.getEmptyImprint();
  }

  /** The position of each step among its siblings. */
  private getPathIndexes(path: Path): (number | undefined)[] {
    let node: SchemaNode | undefined = this.schema;
    return path.map((step) => {
      const { type, properties, items }: SchemaNode = node ?? {};
      if (type === 'array') {
        node = items ?? this.schema;
        return Number(step);
      }
      node = properties?.[step];
      return type === 'object' ? propertyNames({ properties }).indexOf(String(step)) : undefined;
    });
  }

  private async getEmptyImprint(): Promise<string> {
    return (await this.merkle.notarize([])).nodes[0]!.hash;
  }
}
