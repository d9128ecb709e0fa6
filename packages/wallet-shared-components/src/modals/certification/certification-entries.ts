import type { TranslateService } from '@ngx-translate/core';
import type { TimelineItem } from '../history/timeline-card';

/** The three points that a certification stands for, in the language of the moment. */
export function certificationEntries(translate: TranslateService, texts: 'PGeneve' | 'SwissMade'): TimelineItem[] {
  const text = (key: string): string => translate.instant(`${texts}.${key}`) as string;
  const entry = (title: string, subtitle: string): TimelineItem => ({
    title: text(title),
    subtitle: text(subtitle),
    detail: { description: text(`${title}Description`) },
    avatar: 'no',
  });
  return [
    entry('Provenance', 'genevamade'),
    entry('Craftmanship', 'workofart'),
    entry('Reliability', 'testedforquality'),
  ];
}
