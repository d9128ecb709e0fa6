import { Injectable } from '@angular/core';
import { TranslateStore, type InterpolatableTranslation } from '@ngx-translate/core';

/** In characters. Our longest key has half of them. */
const longestKey = 100;

/**
 * Where a brand may write a key or a text, a long text is no key. The library's search for one takes a time that grows
 * with the square of its full stops: half a minute for 300 kB.
 */
@Injectable()
export class TranslationKeys extends TranslateStore {
  override getTranslationValue(language: string, key: string): InterpolatableTranslation {
    return key.length > longestKey ? undefined : super.getTranslationValue(language, key);
  }
}
