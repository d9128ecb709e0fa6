import { Pipe, type PipeTransform } from '@angular/core';

/** A text's beginning, with markup counted, and "..." after it. `showMore` adds a plus mark, which is markup. */
@Pipe({ name: 'ellipsis' })
export class EllipsisPipe implements PipeTransform {
  transform<Text extends string | null | undefined>(value: Text, limit?: number, showMore = false): Text | string {
    if (!limit || !value || value.length <= limit) return value;
    const start = value.slice(0, limit).replace(/<[a-z/!][^<>]*$/i, ''); // half a tag would swallow what follows
    return `${start}...${showMore ? '<i class="icon-plus"></i>' : ''}`;
  }
}
