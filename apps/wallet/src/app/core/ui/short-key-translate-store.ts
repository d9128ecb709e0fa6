import { Injectable } from '@angular/core';
import { TranslateStore, type InterpolatableTranslation } from '@ngx-translate/core';

/** In characters. Our longest key has half of them. */
const longestKey = 100;

/**
 * Finds no translation for a long text, as a brand may write one in place of a key. The library's search takes a time
 * that grows with the square of the text's full stops: half a minute for 300 kB.
 */
@Injectable()
export class ShortKeyTranslateStore extends TranslateStore {
  override getTranslationValue(language: string, key: string): InterpolatableTranslation {
    return key.length > longestKey ? undefined : super.getTranslationValue(language, key);
  }
}
