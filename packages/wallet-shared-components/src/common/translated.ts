import type { TranslateService } from '@ngx-translate/core';
import { textOf } from '../display/entries';

/** A key's translation. A brand's text that names a whole group of translations, such as "Scan", stays as it is. */
export const translated = (translate: TranslateService, text: string): string =>
  (text && textOf(translate.instant(text))) ?? text;
