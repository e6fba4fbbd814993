/*
 * Cuts curves wherever they meet one another and joins the resulting pieces at common vertices.
 * Cuts are first collected as parameters from all pairs that come close; only then is each curve's
 * list sorted, thinned and turned into pieces. The generator yields between batches of pairs and
 * before the cutting, and returns the result at the end.
 */
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { curveSegment } from "#foundation/geometry/curves/sub-curve.ts";

import type { Boundaries, BoundaryCurve } from "./boundary-curves.ts";
import { meetingsOf } from "./curve-meetings.ts";
import { overlappingPairs } from "./overlapping-pairs.ts";
import { Vertices, type Vertex } from "./vertices.ts";

/** A stretch of a curve between two places where it meets others or ends. */
export interface CurvePiece {
  readonly id: string;
  readonly curve: Curve2D;
  /**
   * The same object for all pieces that end there, so vertices can be compared by identity.
   */
  readonly from: Vertex;
  readonly to: Vertex;
}

export interface SplitCurves {
  readonly pieces: readonly CurvePiece[];
  /** Closed curves that meet nothing. */
  readonly lone: readonly BoundaryCurve[];
}

/** Between two pauses. */
const PAIRS_IN_A_ROW = 2000;

export function* splitCurves({ curves, tolerance }: Boundaries): Generator<void, SplitCurves> {
  // Open curves begin with their ends as cuts. Closed ones begin with none, so a list that is
  // still empty later marks a curve that meets nothing.
  const cuts = new Map<BoundaryCurve, number[]>(curves.map((curve) => [curve, curve.closed ? [] : [0, 1]]));
  let pairs = 0;
  for (const [first, second] of overlappingPairs(curves, tolerance)) {
    if (pairs++ % PAIRS_IN_A_ROW === 0) yield;
    for (const { t1, t2 } of meetingsOf(first, second, tolerance)) {
      cuts.get(first)?.push(t1);
      cuts.get(second)?.push(t2);
    }
  }

  yield;
  // One set for all curves; otherwise pieces of different curves would never share a vertex.
  const vertices = new Vertices(10 * tolerance);
  const pieces: CurvePiece[] = [];
  const lone: BoundaryCurve[] = [];
  for (const [boundary, all] of cuts) {
    const parameters = distinctParameters(boundary, all, tolerance);
    const first = parameters[0];
    if (first === undefined) {
      lone.push(boundary);
      continue;
    }
    // The last piece of a closed curve runs on over the seam: cuts at 0.2 and 0.7 give 0.2 to 0.7
    // and 0.7 to 1.2. A single cut gives one piece all the way round.
    const ends = boundary.closed ? [...parameters.slice(1), first + 1] : parameters.slice(1);
    for (const [i, end] of ends.entries()) {
      const curve = partOf(boundary, parameters[i] ?? first, end);
      const from = vertices.at(curvePoint(curve, 0));
      const to = vertices.at(curvePoint(curve, 1));
      // Drops tiny remainders whose ends fall on one vertex, but keeps real loops such as a circle
      // cut once.
      if (from === to && (end - (parameters[i] ?? first)) * boundary.length <= 30 * tolerance) continue;
      pieces.push({ id: boundary.id, curve, from, to });
    }
  }
  return { pieces, lone };
}

const partOf = ({ curve }: BoundaryCurve, start: number, end: number): Curve2D =>
  start === 0 && end === 1 ? curve : curveSegment(curve, start, end);

/** Of parameters closer together than the tolerance only the first counts. */
function distinctParameters({ closed, length }: BoundaryCurve, all: readonly number[], tolerance: number): number[] {
  const kept: number[] = [];
  for (const t of all.toSorted((a, b) => a - b)) {
    const last = kept.at(-1);
    // Parameters times the length are distances: on a length of 100 with tolerance 0.001, 0.5 and
    // 0.500005 are 0.0005 apart, and only 0.5 stays.
    if (last === undefined || (t - last) * length > tolerance) kept.push(t);
  }
  // The end itself, not a meeting just before it, so that a curve nothing divides stays as it is.
  if (!closed && kept.length > 1) return [...kept.slice(0, -1), 1];
  const [first, last] = [kept[0], kept.at(-1)];
  // The first and last cut of a closed curve may be one place on both sides of the seam: for
  // length 10, 0 and 0.99995 are 0.0005 apart, so at tolerance 0.001 the last one goes.
  const meetAtSeam = first !== undefined && last !== undefined && (1 + first - last) * length <= tolerance;
  return meetAtSeam && kept.length > 1 ? kept.slice(0, -1) : kept;
}
