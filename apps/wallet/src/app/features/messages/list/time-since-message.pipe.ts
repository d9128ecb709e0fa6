import { Pipe, type PipeTransform } from '@angular/core';
import { isDayFirst } from '../day-first';

const minute = 60;
const hour = 60 * minute;
const day = 24 * hour;

/** The age of a message: "now", "5m", "3h", or the day and the month. */
@Pipe({ name: 'timeSinceMessage' })
export class TimeSinceMessagePipe implements PipeTransform {
  /** An ISO time in UTC. */
  transform(time: string): string {
    const age = (Date.now() - Date.parse(time)) / 1000;
    if (age < minute) return 'now';
    if (age < hour) return `${Math.floor(age / minute)}m`;
    if (age < day) return `${Math.floor(age / hour)}h`;
    const [, month, date] = time.split('T')[0]!.split('-').map(Number);
    return isDayFirst() ? `${date}/${month}` : `${month}/${date}`;
  }
}
