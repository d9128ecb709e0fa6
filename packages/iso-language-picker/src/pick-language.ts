type Languages = readonly unknown[];

const sameLanguage = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

/** "fr" of "fr-CA". */
const primary = (tag: string): string => tag.split('-')[0]!;

/** The entries that can be a language tag. */
export function cleanLanguages(languages: Languages): string[] {
  return languages.filter((tag): tag is string => typeof tag === 'string' && tag.length >= 2);
}

/**
 * The available language that the user likes best, as the available list writes it.
 * A user's "fr-CA" finds "fr", but a user's "fr" does not find "fr-FR".
 */
export function pickLanguageAccordingToUserLanguages(
  userLanguages: Languages,
  availableLanguages: Languages,
  defaultLanguage?: string,
): string | undefined {
  const available = cleanLanguages(availableLanguages);
  const candidates = [...available].sort().reverse();
  for (const tag of cleanLanguages(userLanguages)) {
    const found =
      candidates.find((candidate) => sameLanguage(candidate, tag)) ??
      candidates.find((candidate) => sameLanguage(candidate, primary(tag)));
    if (found) return found;
  }
  return defaultLanguage || available[0];
}

/**
 * Like the above, but a macro ("fr-FR") also matches other variants of its language ("fr", "fr-CA").
 * The first user language that matches decides: if the content lacks its macro, the default is shown.
 */
export function pickLanguageAccordingToUserLanguagesWithMacrosFallback(
  macros: Languages,
  userLanguages: Languages,
  availableLanguages: Languages,
  defaultLanguage?: string,
): string | undefined {
  const available = cleanLanguages(availableLanguages);
  const allMacros = cleanLanguages(macros);
  const fallback = defaultLanguage || allMacros[0] || available[0];

  const candidates = allMacros.filter((macro) => !available.includes(primary(macro)));
  const pick = pickLanguageAccordingToUserLanguages(
    userLanguages,
    [...available, ...candidates.map(primary)],
    fallback,
  );
  const macro = candidates.find((candidate) => pick !== undefined && sameLanguage(primary(candidate), pick));
  return macro ? (available.find((tag) => sameLanguage(tag, macro)) ?? fallback) : pick;
}
