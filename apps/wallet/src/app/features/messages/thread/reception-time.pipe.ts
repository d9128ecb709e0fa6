import { Pipe, inject, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';

dayjs.extend(localizedFormat);

/** The date and the time of day at which a message came, such as "March 5, 2023 at 3:07 PM". */
@Pipe({ name: 'receptionTime' })
export class ReceptionTimePipe implements PipeTransform {
  /** Empty in a language that needs no word between date and time. */
  private readonly at = inject(TranslateService).instant('Notification.receivedAt') as string;

  transform(time: string): string {
    const received = dayjs(time);
    return [received.format('LL'), this.at, received.format('LT')].filter(Boolean).join(' ');
  }
}
