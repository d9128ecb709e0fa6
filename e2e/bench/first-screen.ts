import { openCollection, firstScreenLimits, totalOf } from '../first-screen.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

export async function firstScreen(stage: Stage): Promise<() => Promise<Row[]>> {
  return async () => {
    const arrivals = await openCollection((await stage.newPhone()).page, stage.url);
    const row = (what: string, stage: keyof typeof arrivals): Row => ({
      what: `Compressed bytes until ${what}`,
      measured: totalOf(arrivals[stage].files) / 1000,
      unit: 'kB',
      atMost: firstScreenLimits[stage] / 1000,
    });
    return [
      row('the tab bar and the collection’s loading state show', 'loading'),
      row('the collection shows what it has read', 'read'),
    ];
  };
}
