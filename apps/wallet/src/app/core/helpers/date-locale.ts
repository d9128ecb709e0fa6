/** The dayjs locale of each language of the app. English is built in. */
const locales: Readonly<Record<string, () => Promise<unknown>>> = {
  'fr-FR': () => import('dayjs/locale/fr'),
  de: () => import('dayjs/locale/de'),
  'ko-KR': () => import('dayjs/locale/ko'),
  'zh-CN': () => import('dayjs/locale/zh-cn'),
  'zh-TW': () => import('dayjs/locale/zh-tw'),
  'ja-JP': () => import('dayjs/locale/ja'),
  es: () => import('dayjs/locale/es'),
  it: () => import('dayjs/locale/it'),
  pt: () => import('dayjs/locale/pt'),
  ru: () => import('dayjs/locale/ru'),
};

let isEnglish = true;

/** Sets the locale of dayjs for a language of the app. It starts in English, for which it is not downloaded yet. */
export async function setDateLocale(language: string): Promise<void> {
  const load = locales[language];
  if (isEnglish && !load) return;
  isEnglish = !load;
  const [{ default: dayjs }] = await Promise.all([import('dayjs'), load?.()]);
  dayjs.locale(language);
}
