// Checks the translations: every key in the code exists, no translation loses a placeholder or a tag, an iPhone asks for
// permissions in every language, and all places that list the languages know each.
import { globSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';

/** The texts of one language by their dotted keys, such as "Backup.importBackup.onError". */
export type Texts = Map<string, string>;

export const readTexts = (json: string): Texts => new Map(flatten(JSON.parse(json), ''));

function flatten(node: unknown, key: string): [string, string][] {
  if (typeof node === 'string') return [[key, node]];
  if (!node || typeof node !== 'object') throw new Error(`${key} is no text`);
  return Object.entries(node).flatMap(([name, child]) => flatten(child, key ? `${key}.${name}` : name));
}

/** Keys in `source` that `english` lacks. For a key built at run time, its literal parts must match an existing key. */
export function unknownKeys(source: string, english: Texts): string[] {
  const keys = [...english.keys()];
  const groups = new Set(keys.filter((key) => key.includes('.')).map((key) => key.split('.')[0]));
  const interpolation = String.raw`\$\{[^}]*\}`;

  // Any string literal that starts with a group's name counts as a key.
  const inGroup = new RegExp(
    String.raw`(['"\`])((?:${[...groups].join('|')})\.(?:[\w.]|${interpolation})*)\1(\s*\+)?`,
    'g',
  );
  const unknown = [...source.matchAll(inGroup)]
    .filter(([, , key = '', continued]) => {
      const literalParts = key.split(new RegExp(interpolation)).map((part) => part.replaceAll('.', '\\.'));
      const fits = new RegExp(`^${literalParts.join('.+')}${continued ? '.+' : ''}$`);
      return !keys.some((known) => fits.test(known));
    })
    .map(([, , key = '']) => key);

  // A string passed to translate, a toast, an alert or an error is a key, too, even if its group is unknown.
  const keyUsages = [
    /['"]([\w.]+)['"]\s*\|\s*translate\b/g,
    /\btransl\w*\.(?:get|instant|stream)\(\s*['"]([\w.]+)['"]/gi,
    /(?:\b(?:toastMessage|Error)\(|\b(?:message|header):)\s*['"](\w+(?:\.\w+)+)['"]/g,
  ];
  const missing = keyUsages.flatMap((use) => [...source.matchAll(use)].map(([, key = '']) => key));
  return [...new Set([...unknown, ...missing.filter((key) => !english.has(key))])];
}

/** Missing texts, unknown keys, and placeholders or tags that differ from English. */
export function faultsOfTranslation(translation: Texts, english: Texts): string[] {
  const missing = [...english.keys()].filter((key) => !translation.has(key));
  const faultsOfTexts = [...translation].flatMap(([key, text]) => {
    const original = english.get(key);
    if (original === undefined) return [`${key}: English has no such text`];
    const lost = placeholdersAndTags(original).filter((part) => !placeholdersAndTags(text).includes(part));
    const foreign = placeholdersAndTags(text).filter((part) => !placeholdersAndTags(original).includes(part));
    return [
      ...lost.map((part) => `${key}: ${part} is missing`),
      ...foreign.map((part) => `${key}: ${part} is not in the English text`),
    ];
  });
  return [...missing.map((key) => `${key}: is not translated`), ...faultsOfTexts];
}

/** The placeholders and tags of a text; tags are numbered ("<br> (3)"), so that a missing repeat is noticed. */
function placeholdersAndTags(text: string): string[] {
  const placeholders = text.match(/\{\{[^}]*\}\}/g) ?? []; // spaces count: some are filled by string replacement
  const tags = text.match(/<[^>]+>/g) ?? [];
  const numbered = tags.map((tag, at) => `${tag} (${tags.slice(0, at + 1).filter((other) => other === tag).length})`);
  return [...new Set(placeholders), ...numbered];
}

/** A string catalogue of Xcode. */
interface Catalogue {
  strings: Record<string, { localizations: Record<string, { stringUnit: { value: string } }> }>;
}

/** The language as Apple names it. */
function iosCodeOf(code: string): string {
  const { language, script } = new Intl.Locale(code).maximize();
  return language === 'zh' ? `zh-${script}` : language;
}

/** Checks the texts with which an iPhone asks for permissions. The English ones are those of `Info.plist`. */
export function faultsOfPermissions(code: string, plist: string, { strings }: Catalogue): string[] {
  const iosCode = iosCodeOf(code);
  const questions = plist.matchAll(/<key>(NS\w+UsageDescription)<\/key>\s*<string>(.*)<\/string>/g);
  return [...questions].flatMap(([, key = '', english]) => {
    const text = strings[key]?.localizations[iosCode]?.stringUnit.value;
    if (!text) return `${key}: is not translated into ${iosCode}`;
    return iosCode === 'en' && text !== english ? `${key}: Info.plist has another text` : [];
  });
}

const tables = 'apps/wallet/src/assets/i18n';
const iosApp = 'apps/wallet/ios/App/App';
const sources = ['apps/wallet/src/**/*.{html,ts}', 'packages/wallet-shared-components/src/**/*.{html,ts}'];

/** The files that list the languages but lack this one. English is built in. */
export function filesWithout(code: string): string[] {
  const iosCode = iosCodeOf(code);
  const entries = {
    'packages/wallet-shared-components/src/services/translation.service.ts': `'${code}'`,
    'apps/wallet/src/app/core/helpers/date-locale.ts': `\\b${code}'?: \\(`,
    'apps/wallet/src/assets/outdated-browser.js': `'${code}'`,
    'apps/wallet/src/index.web.html': `\\b(${code}|${code.slice(0, 2)})'?: \\[`,
    [`${iosApp}/Info.plist`]: `<string>${iosCode}</string>`,
    [`${iosApp}.xcodeproj/project.pbxproj`]: `\\t"?${iosCode}"?,`,
  };
  const lacking = Object.entries(entries).filter(
    ([file, entry]) => !new RegExp(entry).test(readFileSync(file, 'utf8')),
  );
  return lacking.map(([file]) => file);
}

export function checkTexts(): boolean {
  const faults: string[] = [];
  const read = (file: string): Texts => {
    const json = readFileSync(file, 'utf8');
    try {
      // JSON.parse keeps only the last of two equal keys, so a duplicate group would lose its texts.
      if (`${JSON.stringify(JSON.parse(json), null, 2)}\n` !== json) faults.push(`${file}: a key stands there twice`);
      return readTexts(json);
    } catch (error) {
      faults.push(`${file}: ${(error as Error).message}`);
      return new Map();
    }
  };

  const english = read(`${tables}/en-US.json`);
  for (const file of globSync(`${tables}/*.json`)) {
    const code = basename(file, '.json');
    if (code === 'en-US') continue;
    faults.push(...faultsOfTranslation(read(file), english).map((fault) => `${file}: ${fault}`));
    faults.push(...filesWithout(code).map((place) => `${place}: the language ${code} is missing`));
  }
  const plist = readFileSync(`${iosApp}/Info.plist`, 'utf8');
  const catalogue = JSON.parse(readFileSync(`${iosApp}/InfoPlist.xcstrings`, 'utf8')) as Catalogue;
  for (const file of globSync(`${tables}/*.json`)) {
    const found = faultsOfPermissions(basename(file, '.json'), plist, catalogue);
    faults.push(...found.map((fault) => `${iosApp}/InfoPlist.xcstrings: ${fault}`));
  }
  for (const file of globSync(sources, { exclude: ['**/*.spec.ts'] })) {
    const unknown = unknownKeys(readFileSync(file, 'utf8'), english);
    faults.push(...unknown.map((key) => `${file}: no English text has the key ${key}`));
  }

  console.log([`${faults.length ? '✗' : '✓'} texts`, ...faults].join('\n'));
  return !faults.length;
}
