import { filesOfFirstScreen, firstScreenLimits, totalOf } from '../first-screen.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

export async function firstScreen({ newPhone, url }: Stage): Promise<Row[]> {
  const files = await filesOfFirstScreen((await newPhone()).page, url);
  const row = (what: string, stage: keyof typeof files): Row => ({
    what: `Compressed bytes until ${what}`,
    measured: totalOf(files[stage]) / 1000,
    unit: 'kB',
    atMost: firstScreenLimits[stage] / 1000,
  });
  return [
    row('the tab bar and the collection’s loading state show', 'loading'),
    row('the collection shows what it has read', 'read'),
  ];
}
