import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

/** SVG elements in a square of 256 × 256; joined, they are one drawing. A font has no outlines, so all are filled. */
export type Drawing = string;

export type Point = readonly [x: number, y: number];

const readPath = (file: string): string => {
  const svg = readFileSync(fileURLToPath(import.meta.resolve(file)), 'utf8');
  return /<path d="([^"]+)"/.exec(svg)![1]!;
};

const path = (d: string, parts?: number[]): Drawing => `<path d="${parts ? pickParts(d, parts) : d}"/>`;

/** An icon of the Phosphor set, or some of the closed lines that it consists of. */
export const phosphor = (icon: string, parts?: number[]): Drawing =>
  path(readPath(`@phosphor-icons/core/assets/regular/${icon}.svg`), parts);

/** The filled form of an icon of the Phosphor set. */
export const phosphorFill = (icon: string, parts?: number[]): Drawing =>
  path(readPath(`@phosphor-icons/core/assets/fill/${icon}-fill.svg`), parts);

/** A logo of the Simple Icons set, in which they touch the edges: here it gets the margin of the other set. */
export const logo = (name: string, parts?: number[]): Drawing =>
  place(path(readPath(`simple-icons/icons/${name}.svg`), parts), 208 / 24, 24, 24);

/** Scales a drawing and moves its upper left corner. */
export const place = (drawing: Drawing, scale: number, x: number, y: number): Drawing =>
  `<g transform="matrix(${scale} 0 0 ${scale} ${x} ${y})">${drawing}</g>`;

export const disc = (x: number, y: number, radius: number): Drawing => `<circle cx="${x}" cy="${y}" r="${radius}"/>`;

export const polygon = (...points: Point[]): Drawing => `<polygon points="${points.join(' ')}"/>`;

/** A line with round ends and corners, as wide as those of the Phosphor set. */
export function line(...points: Point[]): Drawing {
  const radius = 8;
  const pieces = points.slice(1).map(([toX, toY], index) => {
    const [x, y] = points[index]!;
    const length = Math.hypot(toX - x, toY - y);
    const [sideX, sideY] = [((y - toY) * radius) / length, ((toX - x) * radius) / length];
    // Counter-clockwise, like the set's own: where two lines cross that run the other way round, a font has a hole.
    const roundEnd = (x: number, y: number): string => `A${radius} ${radius} 0 0 0 ${x} ${y}`;
    return (
      `M${x + sideX} ${y + sideY}L${toX + sideX} ${toY + sideY}${roundEnd(toX - sideX, toY - sideY)}` +
      `L${x - sideX} ${y - sideY}${roundEnd(x + sideX, y + sideY)}Z`
    );
  });
  return path(pieces.join(''));
}

const moveTo = /^(m)\s*(-?(?:\d*\.)?\d+)[\s,]*(-?(?:\d*\.)?\d+)[\s,]*(.*)$/i;

/** Some of the closed lines of a path. Each may begin relative to the start of the one before it. */
function pickParts(d: string, wanted: number[]): string {
  let [x, y] = [0, 0];
  const parts = d.match(/m[^m]+/gi)!.map((part) => {
    const [, command, toX, toY, rest] = moveTo.exec(part)!;
    [x, y] = command === 'm' ? [x + Number(toX), y + Number(toY)] : [Number(toX), Number(toY)];
    const line = /^[-.\d]/.test(rest!) ? (command === 'm' ? 'l' : 'L') : '';
    return `M${x} ${y}${line}${rest}`;
  });
  if (wanted.some((index) => !parts[index])) throw new Error(`The path has only ${parts.length} parts: ${d}`);
  return wanted.map((index) => parts[index]).join('');
}
