import { Pipe, type PipeTransform } from '@angular/core';

/** Encodes the parentheses of an address, which would end a `url(…)` of CSS. */
@Pipe({ name: 'urlEncodeParenthesis' })
export class UrlEncodeParenthesisPipe implements PipeTransform {
  transform(url: string | null | undefined): string {
    return (url ?? '').replaceAll('(', '%28').replaceAll(')', '%29');
  }
}
