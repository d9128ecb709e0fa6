export interface Row {
  what: string;
  measured: number;
  unit: string;
  /** What it is compared with. With it, `atMost` limits the ratio of the two; without, the measurement itself. */
  against?: { what: string; measured: number };
  /** A row without a limit is for information. */
  atMost?: number;
}

export function format({ what, measured, unit, against, atMost }: Row): string {
  const amount = (value: number): string =>
    `${value.toLocaleString('en', { maximumFractionDigits: value < 1 ? 3 : 0 })} ${unit}`.trim();
  const figure = against ? measured / against.measured : measured;
  const mark = atMost === undefined ? ' ' : figure <= atMost ? '✓' : '✗';
  const comparison = against ? `; ${against.what}: ${amount(against.measured)}; ${figure.toFixed(2)}×` : '';
  const limit = atMost === undefined ? '' : ` (at most ${against ? `${atMost}×` : amount(atMost)})`;
  return `${mark} ${what}: ${amount(measured)}${comparison}${limit}`;
}

/** The minimum of each figure over the rounds, which is the one least affected by the machine's load. */
export const bestOfThree = async <Name extends string>(round: () => Promise<Record<Name, number>>) =>
  leastOf([await round(), await round(), await round()]);

export function leastOf<Name extends string>(samples: Record<Name, number>[]): Record<Name, number> {
  const least = { ...samples[0]! };
  for (const name in least) least[name] = Math.min(...samples.map((sample) => sample[name]));
  return least;
}
