import { add2, cross2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { polylineLength, spansBetween } from "#foundation/geometry/curves/polyline.ts";
import { distanceToSegment } from "#view/picking/ray-picks.ts";

import { nearestWithin } from "../snapping/nearest.ts";

import {
  angleBetween,
  fitLine,
  footOnFit,
  sampleAt,
  simplifyStroke,
  turnAt,
  type FittedLine,
  type Stroke,
} from "./stroke-geometry.ts";

/** A stroke that may be a chain of straight lines, and the lengths by which to judge that. */
export interface CornerSearch {
  /** At equal distances; those of a closed stroke don't repeat the first. */
  readonly samples: Stroke;
  readonly closed: boolean;
  /** The stroke before it was resampled. */
  readonly drawn: Stroke;
  /** What a hand trembles by. */
  readonly tremor: number;
  /** A smaller bulge is no corner. */
  readonly cornerTolerance: number;
  /** Within this of a corner the stroke must have turned. */
  readonly cornerReach: number;
  readonly shortestRun: number;
  /** How far a line may bend, as a share of its length. */
  readonly straightness: number;
}

const MIN_CORNER_DEG = 25;
/** Of the turn at a corner, so much happens near it; a curve spreads its turn out. */
const SHARP_SHARE = 0.55;

/** The stretch between two corners. */
interface Run {
  readonly samples: Stroke;
  readonly length: number;
  /** Through its middle, since hands round corners off. */
  readonly line: FittedLine;
}

/** The vertices of the polyline or polygon that was meant; null when the stroke is none. */
export function polylineVertices(search: CornerSearch): Stroke | null {
  const { samples, closed, tremor, straightness } = search;
  const found = findStrokeCorners(search, cornerCandidates(search));
  const [fewest, most] = closed ? [3, 8] : [1, 6];
  if (found.length < fewest || found.length > most) return null;
  const corners = refineCorners(search, found);
  const runs = splitStrokeRuns(search, corners);
  if (runs.some(({ line, length }) => line.maxDeviation > Math.max(straightness * length, tremor))) return null;

  const meetings = cornerVertices(runs, closed);
  const [first, last] = [runs[0], runs.at(-1)];
  const vertices =
    closed || !first || !last
      ? meetings
      : [footOnFit(first.line, sampleAt(samples, 0)), ...meetings, footOnFit(last.line, sampleAt(samples, -1))];
  const areSharp = corners.every((corner, k) => {
    const at = closed ? k : k + 1;
    const turn = turnAt(sampleAt(vertices, at - 1), sampleAt(vertices, at), sampleAt(vertices, at + 1));
    return isSharpCorner(search, corner, turn);
  });
  return areSharp && verticesOnStroke(search, meetings, runs) ? vertices : null;
}

function cornerCandidates({ samples, closed, cornerTolerance }: CornerSearch): readonly number[] {
  const count = samples.length;
  if (!closed) return simplifyStroke(samples, cornerTolerance).filter((index) => index > 2 && index < count - 3);
  const start = sampleAt(samples, 0);
  const distances = samples.map((sample) => dist2(sample, start));
  const farthest = distances.indexOf(Math.max(...distances));
  const out = simplifyStroke(samples.slice(0, farthest + 1), cornerTolerance);
  const back = simplifyStroke([...samples.slice(farthest), start], cornerTolerance);
  return [...out, ...back.slice(1, -1).map((index) => index + farthest)];
}

function splitStrokeRuns({ samples, closed }: CornerSearch, corners: readonly number[]): readonly Run[] {
  const bounds = closed ? [...corners, (corners[0] ?? 0) + samples.length] : [0, ...corners, samples.length - 1];
  const twice = [...samples, ...samples];
  return bounds.slice(1).map((end, k) => {
    const run = twice.slice(bounds[k], end + 1);
    const trim = Math.max(1, Math.floor(run.length / 6));
    const middle = run.length - 2 * trim >= 3 ? run.slice(trim, -trim) : run;
    return { samples: run, length: polylineLength(run), line: fitLine(middle) };
  });
}

/** For each corner, the runs before and after it. */
const runPairs = (runs: readonly Run[], closed: boolean): readonly (readonly [Run, Run])[] =>
  runs.flatMap((after, k) => {
    const before = runs.at(k - 1);
    return before && (closed || k > 0) ? [[before, after] as const] : [];
  });

/** Drops, one by one, the corners of runs that are too short and those that hardly turn. */
function findStrokeCorners(search: CornerSearch, candidates: readonly number[]): readonly number[] {
  const { closed, shortestRun } = search;
  let corners = candidates;
  while (corners.length >= (closed ? 3 : 1)) {
    const runs = splitStrokeRuns(search, corners);
    const turns = runPairs(runs, closed).map(([before, after]) => angleBetween(before.line.dir, after.line.dir));
    const short = runs.findIndex(({ length }) => length < shortestRun);
    const atShortRun = closed ? [short, (short + 1) % corners.length] : [short - 1, short];
    const doubtful = short < 0 ? turns.keys() : atShortRun;
    const weakest = nearestWithin(doubtful, 180, (k) => turns[k] ?? Infinity);
    if (weakest === undefined || (short < 0 && (turns[weakest] ?? 0) >= MIN_CORNER_DEG)) break;
    corners = corners.toSpliced(weakest, 1);
  }
  return corners;
}

/** Where the lines of neighbouring runs meet. */
const cornerVertices = (runs: readonly Run[], closed: boolean): Stroke =>
  runPairs(runs, closed).map(([{ line: a }, { line: b, samples }]): Vec2 => {
    const sine = cross2(a.dir, b.dir);
    if (Math.abs(sine) < 1e-6) return sampleAt(samples, 0);
    return add2(a.point, scale2(a.dir, cross2(sub2(b.point, a.point), b.dir) / sine));
  });

/** Moves each corner to the sample nearest to where its lines meet, unless that would mix the corners up. */
function refineCorners(search: CornerSearch, corners: readonly number[]): readonly number[] {
  const { samples, closed } = search;
  const nearest = cornerVertices(splitStrokeRuns(search, corners), closed).map(
    (vertex) => nearestWithin(samples.keys(), Infinity, (index) => dist2(sampleAt(samples, index), vertex)) ?? 0,
  );
  const refined = closed ? nearest.toSorted((a, b) => a - b) : nearest;
  const bounds = closed ? refined : [0, ...refined, samples.length - 1];
  return bounds.every((index, k) => index > (bounds[k - 1] ?? -1)) ? refined : corners;
}

function isSharpCorner({ samples, closed, cornerReach, drawn }: CornerSearch, corner: number, turn: number): boolean {
  const count = samples.length;
  // Where a loop starts and ends, the hand seldom meets itself neatly.
  if (closed && (Math.min(corner, count - corner) * polylineLength(drawn)) / count <= cornerReach) return true;
  const reached = (step: 1 | -1): Vec2 => {
    const last = closed ? corner + step * count : step > 0 ? count - 1 : 0;
    let index = corner;
    for (let walked = 0; walked < cornerReach && index !== last; index += step) {
      walked += dist2(sampleAt(samples, index), sampleAt(samples, index + step));
    }
    return sampleAt(samples, index);
  };
  return turnAt(reached(-1), sampleAt(samples, corner), reached(1)) >= SHARP_SHARE * turn;
}

function verticesOnStroke({ drawn, tremor }: CornerSearch, vertices: Stroke, runs: readonly Run[]): boolean {
  const tolerance = Math.max(0.15 * Math.min(...runs.map(({ length }) => length)), 2 * tremor);
  const spans = spansBetween(drawn);
  return vertices.every((vertex) => spans.some(({ from, to }) => distanceToSegment(vertex, from, to) <= tolerance));
}
