import { Pipe, type PipeTransform } from '@angular/core';

/** What stands between a label and its value, in languages that don't write ": ". */
const colons: Readonly<Record<string, string>> = { fr: '\u00a0: ', ja: '：', zh: '：' };

/** A label with the colon of the page's language: "Last check: ", "Dernière vérification : ". The value follows it. */
@Pipe({ name: 'colon' })
export class ColonPipe implements PipeTransform {
  transform(label: string): string {
    return label + (colons[document.documentElement.lang.slice(0, 2)] ?? ': ');
  }
}
