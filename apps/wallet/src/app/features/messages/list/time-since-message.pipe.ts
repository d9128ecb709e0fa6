import { Pipe, inject, type PipeTransform } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map, merge, startWith } from 'rxjs';
import { AppResume } from '../../../core/native/app-resume';
import { NavigationService } from '../../../core/platform/navigation.service';
import { isDayFirst } from '../day-first';

const minute = 60;
const hour = 60 * minute;
const day = 24 * hour;

/**
 * The age of a message: "now", "5m", "3h", or the day and the month. Ionic keeps a left page, and a phone a paused app, so
 * the age is worked out again at each navigation and each resume.
 */
@Pipe({ name: 'timeSinceMessage', pure: false })
export class TimeSinceMessagePipe implements PipeTransform {
  private readonly now = toSignal(
    merge(inject(NavigationService).currentRoute, inject(AppResume).$resume).pipe(
      startWith(undefined),
      map(() => Date.now()),
    ),
    { requireSync: true },
  );

  /** An ISO time in UTC. */
  transform(time: string): string {
    const age = (this.now() - Date.parse(time)) / 1000;
    if (age < minute) return 'now';
    if (age < hour) return `${Math.floor(age / minute)}m`;
    if (age < day) return `${Math.floor(age / hour)}h`;
    const [, month, date] = time.split('T')[0]!.split('-').map(Number);
    return isDayFirst() ? `${date}/${month}` : `${month}/${date}`;
  }
}
