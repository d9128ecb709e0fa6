import { Pipe, type PipeTransform } from '@angular/core';
import { beginningOf } from '../../../helpers/beginning-of';

/** Tags and character references. They are not cut in two: half a tag could hide the text that follows. */
const markup = /<[a-z/!][^<>]*>?|&#?\w+;/gi;

/** A text's beginning, with markup counted, and "..." after it. `showMore` adds a plus mark, which is markup. */
@Pipe({ name: 'ellipsis' })
export class EllipsisPipe implements PipeTransform {
  transform<Text extends string | null | undefined>(value: Text, limit?: number, showMore = false): Text | string {
    if (!limit || !value || value.length <= limit) return value;
    const across = [...value.matchAll(markup)].find(({ index, 0: { length } }) => index + length > limit);
    const start = beginningOf(value, Math.min(limit, across?.index ?? limit)).replace(/\.+$/, '');
    return `${start}...${showMore ? '<i class="icon-plus"></i>' : ''}`;
  }
}
