import type { SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import type { Follower } from "./follower.ts";
import { areJoined, boxAround, runsOf } from "./outline-loops.ts";

/**
 * Which edge each curve of an outline was drawn from, for one from an older file, which doesn't say it. Edges without a
 * curve count as taken out by the user; nothing where they may be holes that the face has got since.
 */
export function drawnEdges(
  followers: readonly Follower[],
  curves: readonly ProjectedCurve[],
): SketchProjection["edges"] {
  const drawn = followers.map(({ curve }) => curve);
  const followed = new Set(drawn.map(({ edge }) => edge));
  const left = curves.filter(({ edge }) => !followed.has(edge));
  const isTakenOut = (run: readonly ProjectedCurve[]): boolean =>
    run.some((curve) => drawn.some((other) => areJoined(curve, other))) || isOpening(run, drawn);
  if (curves.some(({ edge }) => edge === undefined) || (left.length > 0 && !runsOf(left).some(isTakenOut))) {
    return undefined;
  }
  return Object.fromEntries([
    ...followers.map(({ entity, curve }) => [entity.id, curve.edge ?? ""]),
    // Their curves have no ids any more, and no curve is called like an edge.
    ...left.map(({ edge = "" }) => [edge, edge]),
  ]);
}

/** The inside of a case rather than a hole. */
function isOpening(run: readonly ProjectedCurve[], outline: readonly ProjectedCurve[]): boolean {
  const [[left, bottom, right, top], [minX, minY, maxX, maxY]] = [boxAround(run), boxAround(outline)];
  return 2 * (right - left) > maxX - minX && 2 * (top - bottom) > maxY - minY;
}
