import { Injectable, Pipe, inject, type PipeTransform } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { map, merge, startWith } from 'rxjs';
import { AppResume } from '../../../core/native/app-resume';
import { NavigationService } from '../../../core/platform/navigation.service';

const minute = 60;
const hour = 60 * minute;
const day = 24 * hour;

/** The day comes before the month in these languages of the phone, whatever that of the app. */
const dayFirst = /^(de|es|fr|it|pt|ru)\b/i;

/** Short ages in the language of the app: "now", "5m", "3h". */
@Injectable({ providedIn: 'root' })
class ShortAges {
  private readonly language = inject(TranslateService).getCurrentLang() ?? undefined;

  readonly now = new Intl.RelativeTimeFormat(this.language, { numeric: 'auto' }).format(0, 'second');
  readonly minutes = this.formatOf('minute');
  readonly hours = this.formatOf('hour');

  private formatOf(unit: string): Intl.NumberFormat {
    return new Intl.NumberFormat(this.language, { style: 'unit', unit, unitDisplay: 'narrow' });
  }
}

/**
 * The age of a message: "now", "5m", "3h", or the day and the month. Ionic keeps a left page, and a phone a paused app, so
 * the age is worked out again at each navigation and each resume.
 */
@Pipe({ name: 'timeSinceMessage', pure: false })
export class TimeSinceMessagePipe implements PipeTransform {
  private readonly ages = inject(ShortAges);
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
    if (age < minute) return this.ages.now;
    if (age < hour) return this.ages.minutes.format(Math.floor(age / minute));
    if (age < day) return this.ages.hours.format(Math.floor(age / hour));
    const [, month, date] = time.split('T')[0]!.split('-').map(Number);
    return dayFirst.test(navigator.language) ? `${date}/${month}` : `${month}/${date}`;
  }
}
