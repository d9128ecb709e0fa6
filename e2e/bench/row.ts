export interface Row {
  what: string;
  measured: number;
  unit: string;
  /** What it is compared with. With it, `atMost` limits the ratio of the two; without, the measurement itself. */
  against?: { what: string; measured: number };
  /** A row without a limit is for information. */
  atMost?: number;
  /** What it consists of, which is told if the limit is missed. */
  parts?: string[];
}

const format = ({ unit }: Row, value: number): string =>
  `${value.toLocaleString('en', { maximumFractionDigits: value < 1 ? 3 : 0 })} ${unit}`.trim();

/** Describes a row, and the same row of another build if there is one. */
export function describeRow(row: Row, other?: Row): string {
  const { what, measured, against, atMost, parts = [] } = row;
  const figure = against ? measured / against.measured : measured;
  const isMissed = atMost !== undefined && figure > atMost;
  const mark = atMost === undefined ? ' ' : isMissed ? '✗' : '✓';
  const comparison = against ? `; ${against.what}: ${format(row, against.measured)}; ${figure.toFixed(2)}×` : '';
  const limit = atMost === undefined ? '' : ` (at most ${against ? `${atMost}×` : format(row, atMost)})`;
  const ratio = other
    ? `; the other build: ${format(row, other.measured)}; ${(measured / other.measured).toFixed(2)}×`
    : '';
  return `${mark} ${what}: ${format(row, measured)}${comparison}${limit}${ratio}${isMissed ? parts.map((part) => `\n    ${part}`).join('') : ''}`;
}

/** Merges the rows of several rounds: the least of each time, as the machine's load only adds to it, else the most. */
export function mergeRounds(rounds: readonly Row[][]): Row[] {
  return rounds[0]!.map((row, index) => {
    const pick = row.unit === 'ms' ? Math.min : Math.max;
    const all = rounds.map((rows) => rows[index]!);
    const measured = pick(...all.map((each) => each.measured));
    const against = row.against && {
      what: row.against.what,
      measured: pick(...all.map((each) => each.against!.measured)),
    };
    return { ...row, measured, against };
  });
}
