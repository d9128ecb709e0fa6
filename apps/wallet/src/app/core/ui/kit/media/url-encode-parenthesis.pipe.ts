import { Pipe, type PipeTransform } from '@angular/core';
import { urlEncodeParenthesis } from './url-encode-parenthesis';

/** An absent address gives an empty text. */
@Pipe({ name: 'urlEncodeParenthesis' })
export class UrlEncodeParenthesisPipe implements PipeTransform {
  transform(url: string | null | undefined): string {
    return urlEncodeParenthesis(url ?? '');
  }
}
