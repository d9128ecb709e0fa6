import { Pipe, inject, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { isDayFirst } from '../day-first';

/** The date and the time of day at which a message came, such as "March 5, 2023 at 3:07 PM". */
@Pipe({ name: 'receptionTime' })
export class ReceptionTimePipe implements PipeTransform {
  private readonly at = inject(TranslateService).instant('Notification.receivedAt') as string;

  transform(time: string): string {
    return dayjs(time).format(`${isDayFirst() ? 'D MMMM' : 'MMMM D'}, YYYY [${this.at}] h:mm A`);
  }
}
