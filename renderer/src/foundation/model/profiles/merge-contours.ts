/*
 * Replaces contours that overlap by the edges of their common ink. Contours are first grouped by
 * their boxes; each group is then cut into regions, the regions without ink are dropped, and the
 * pieces left with ink on one side only are chained into new loops. An unchanged group is returned
 * as the same array, which is how the caller learns that nothing was merged.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { joinedGroups } from "#foundation/basics/values/joined-groups.ts";
import { addToList, groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { runToEnd } from "#foundation/basics/values/run-to-end.ts";
import { controlPointBox, type BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint, type BezierCurve } from "#foundation/geometry/curves/curve.ts";
import { windingNumber } from "#foundation/geometry/curves/polygon.ts";

import type { OutlineLoop } from "../sketch/outline-path.ts";

import { measureBoundaries } from "./finding/boundary-curves.ts";
import { nestLoops } from "./finding/nest-loops.ts";
import { splitCurves } from "./finding/split-curves.ts";
import type { ProfilePiece } from "./sketch-profile.ts";
import { findLoops } from "./sketch-profiles.ts";

/**
 * Fonts draw some letters in parts that overlap, such as a "ç", and the letters of joined handwriting overlap too. Such
 * contours become those around all of the ink; where none overlap, they stay as they are.
 */
export function mergeContours(contours: readonly OutlineLoop[]): readonly OutlineLoop[] {
  const boxed = contours.map((contour) => ({ contour, box: controlPointBox(contour) }));
  const groups = joinedGroups(boxed, ({ box }, left) =>
    [...left].filter((other) => boxesOverlap(box, other.box, 0)),
  ).map((group) => group.map(({ contour }) => contour));
  const merged = groups.map(mergeGroup);
  // Compared by identity: if no group changed, the caller gets its own array back. Otherwise the
  // contours come out group by group, which may differ from their order before.
  return merged.every((group, index) => group === groups[index]) ? contours : merged.flat();
}

function mergeGroup(contours: readonly OutlineLoop[]): readonly OutlineLoop[] {
  if (contours.length === 1) return contours;
  const curves = contours.map((segs): BezierCurve => ({ kind: "bezier", segs }));
  const boundaries = measureBoundaries(curves.map((curve, index) => ({ id: String(index), curve })));
  if (runToEnd(splitCurves(boundaries)).pieces.length === 0) return contours;
  const { loops, isPlane } = runToEnd(findLoops(boundaries));
  if (!isPlane) return contours;

  const polygons = curves.map((curve) => sampleCurve(curve));
  const inked = runToEnd(nestLoops(loops, boundaries)).flatMap(({ outer, holes, sample }) => {
    // Contours that run opposite ways cancel out, so the hole of a ring sums to 0 and is dropped,
    // while the place where two bars cross sums to 2. The absolute value makes it irrelevant which
    // way the ink runs.
    const turns = Math.abs(polygons.reduce((sum, polygon) => sum + windingNumber(sample, polygon), 0));
    return turns > 0 ? [{ turns, pieces: [outer, ...holes].flatMap((loop) => loop.pieces) }] : [];
  });
  // No region is covered twice, so there is nothing to merge, even if contours touch.
  if (inked.every(({ turns }) => turns === 1)) return contours;

  const ofContours = groupBy(
    inked.flatMap(({ pieces }) => pieces),
    ({ entityId }) => entityId,
  );
  // With ink on both sides, a piece bounds none.
  const edges = [...ofContours.values()].flatMap((pieces) =>
    pieces.filter((piece) => !pieces.some((other) => isReverse(piece, other, 10 * boundaries.tolerance))),
  );
  return joined(edges);
}

/**
 * The middles must be compared too: a contour cut at two places has two pieces between the same
 * vertices, each starting where the other ends, though they are different stretches. Vertices are
 * compared by identity, and the absent ones of a closed curve match as well.
 */
const isReverse = (piece: ProfilePiece, other: ProfilePiece, reach: number): boolean =>
  piece !== other &&
  piece.start === other.end &&
  piece.end === other.start &&
  dist2(curvePoint(piece.curve, 0.5), curvePoint(other.curve, 0.5)) < reach;

/** As many pieces end in every place as begin there, so each way leads back to where it has been. */
function joined(edges: readonly ProfilePiece[]): readonly OutlineLoop[] {
  const leaving = new Map<Vec2, ProfilePiece[]>();
  for (const edge of edges) if (edge.start) addToList(leaving, edge.start, edge);
  const nextFrom = (place: Vec2 | undefined): ProfilePiece | undefined => place && leaving.get(place)?.pop();
  // Each walk takes pieces out of the map, so an edge already used by an earlier walk finds fewer
  // or none left and may add no loop.
  return edges.flatMap((edge) => {
    if (!edge.start) return [segmentsOf(edge)];
    const loops: OutlineLoop[] = [];
    const way: ProfilePiece[] = [];
    for (let next = nextFrom(edge.start); next; next = nextFrom(next.end)) {
      way.push(next);
      const { end } = next;
      // Once the way returns to a vertex, that stretch is cut off as a loop and the rest goes on
      // from there. After A to B, B to C and C to B, the last two form a loop and A to B remains.
      const back = way.findIndex(({ start }) => start === end);
      if (back >= 0) loops.push(way.splice(back).flatMap(segmentsOf));
    }
    return loops;
  });
}

/** From the very place where the piece before ends. */
function segmentsOf({ curve, start, end }: ProfilePiece): readonly BezierSegment[] {
  if (curve.kind !== "bezier") return [];
  const last = curve.segs.length - 1;
  return curve.segs.map((points, index) =>
    points.map((point, place) => {
      if (start && index === 0 && place === 0) return start;
      return end && index === last && place === points.length - 1 ? end : point;
    }),
  );
}
