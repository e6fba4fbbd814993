import { inversePlacement, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { SweepChunk } from "./chunks.ts";

export type ChunkPair = readonly [a: readonly SweepChunk[], b: readonly SweepChunk[]];
/** Millimetres for each chunk of the two bodies. */
export type PerChunk = readonly [a: Float64Array, b: Float64Array];

/** How far each chunk is from the other body at least. */
export function chunkGaps([ofA, ofB]: ChunkPair, { m, t }: RigidTransform): PerChunk {
  const squaresA = new Float64Array(ofA.length).fill(Infinity);
  const gapsB = Float64Array.from(ofB, (b) => {
    const x = m[0] * b.x + m[1] * b.y + m[2] * b.z + t[0];
    const y = m[3] * b.x + m[4] * b.y + m[5] * b.z + t[1];
    const z = m[6] * b.x + m[7] * b.y + m[8] * b.z + t[2];
    const halfX = Math.abs(m[0]) * b.halfX + Math.abs(m[1]) * b.halfY + Math.abs(m[2]) * b.halfZ;
    const halfY = Math.abs(m[3]) * b.halfX + Math.abs(m[4]) * b.halfY + Math.abs(m[5]) * b.halfZ;
    const halfZ = Math.abs(m[6]) * b.halfX + Math.abs(m[7]) * b.halfY + Math.abs(m[8]) * b.halfZ;
    let least = Infinity;
    let index = 0;
    for (const a of ofA) {
      const dx = Math.max(0, Math.abs(a.x - x) - a.halfX - halfX);
      const dy = Math.max(0, Math.abs(a.y - y) - a.halfY - halfY);
      const dz = Math.max(0, Math.abs(a.z - z) - a.halfZ - halfZ);
      const square = dx * dx + dy * dy + dz * dz;
      if (square < least) least = square;
      if (square < (squaresA[index] ?? 0)) squaresA[index] = square;
      index += 1;
    }
    return Math.sqrt(least);
  });
  return [squaresA.map(Math.sqrt), gapsB];
}

/** One placement less another: the rows of the matrix, then the shift. */
type Difference = readonly number[];

const differences = (list: readonly Difference[]): readonly Difference[] =>
  list.slice(1).map((next, index) => next.map((value, at) => value - (list[index]?.[at] ?? 0)));

/** Between two turns: the chord of a circle of radius 1. */
const chordOf = (difference: Difference): number => Math.hypot(...difference.slice(0, 9)) / Math.SQRT2;

/** How far the points of a chunk differ at most. */
function reachOf(difference: Difference): (chunk: SweepChunk) => number {
  const [xx = 0, xy = 0, xz = 0, yx = 0, yy = 0, yz = 0, zx = 0, zy = 0, zz = 0, tx = 0, ty = 0, tz = 0] = difference;
  const chord = chordOf(difference);
  return ({ x, y, z, radius }) => {
    const dx = xx * x + xy * y + xz * z + tx;
    const dy = yx * x + yy * y + yz * z + ty;
    const dz = zx * x + zy * y + zz * z + tz;
    return Math.sqrt(dx * dx + dy * dy + dz * dz) + chord * radius;
  };
}

function travelsAlong(chunks: readonly SweepChunk[], path: readonly RigidTransform[]): Float64Array {
  const steps = differences(path.map(({ m, t }) => [...m, ...t]));
  const arcs = steps.map((step) => {
    const half = Math.min(1, chordOf(step) / 2);
    return { reach: reachOf(step), overChord: half > 1e-9 ? Math.asin(half) / half : 1 };
  });
  // A chunk may turn back between two samples; what that hides is no more than the change from step to step.
  const bends = differences(steps).map(reachOf);
  return Float64Array.from(chunks, (chunk) => {
    let [length, hidden] = [0, 0];
    for (const { reach, overChord } of arcs) length += reach(chunk) * overChord;
    for (const bend of bends) hidden = Math.max(hidden, bend(chunk));
    return length + hidden;
  });
}

/** How far each chunk goes as seen from the other body; `path` holds b as seen from a, in equal steps. */
export const chunkTravels = ([ofA, ofB]: ChunkPair, path: readonly RigidTransform[]): PerChunk => [
  travelsAlong(ofA, path.map(inversePlacement)),
  travelsAlong(ofB, path),
];

/** What is known at one end of an interval. */
export interface End {
  readonly gaps: PerChunk;
  /** Measured; 0 when it wasn't. */
  readonly distance: number;
}

const gapAt = ({ gaps, distance }: End, side: 0 | 1, chunk: number): number =>
  Math.max(distance, gaps[side][chunk] ?? 0);

/** Either body's chunks give a bound, so the better one holds. */
function boundOf(travels: PerChunk, ofChunk: (side: 0 | 1, chunk: number, travel: number) => number): number {
  const least = (side: 0 | 1): number =>
    travels[side].reduce((bound, travel, chunk) => Math.min(bound, ofChunk(side, chunk, travel)), Infinity);
  return Math.max(least(0), least(1));
}

/** The bodies come no nearer than this anywhere in the interval. */
export const oneEndedBound = (start: End, travels: PerChunk): number =>
  boundOf(travels, (side, chunk, travel) => gapAt(start, side, chunk) - travel);

export const twoEndedBound = (start: End, end: End, travels: PerChunk): number =>
  boundOf(travels, (side, chunk, travel) => (gapAt(start, side, chunk) + gapAt(end, side, chunk) - travel) / 2);

/** The longest travel of the chunks that may come too near. */
export const unresolvedTravel = (start: End, travels: PerChunk, minClearance: number): number =>
  -boundOf(travels, (side, chunk, travel) => (gapAt(start, side, chunk) - travel <= minClearance ? -travel : 0));
