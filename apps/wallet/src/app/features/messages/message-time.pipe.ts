import { Pipe, inject, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** An ISO time as a long date with its time of day, in the language of the app. */
@Pipe({ name: 'messageTime' })
export class MessageTimePipe implements PipeTransform {
  private readonly format = new Intl.DateTimeFormat(inject(TranslateService).getCurrentLang() ?? undefined, {
    dateStyle: 'long',
    timeStyle: 'short',
  });

  transform(time: string): string {
    return this.format.format(new Date(time));
  }
}
