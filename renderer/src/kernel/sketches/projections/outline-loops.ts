/*
 * Tells which curves of an outline touch, groups them and measures them. Fitted curves are joined
 * by distance, because their ends are compared as coordinates, whereas sketch entities are joined
 * by the point ids they share. Both groupings leave the walk to joinedGroups and only tell it
 * which of the remaining items touch the current one.
 */
import { add2, dist2, sub2, type Box2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { joinedGroups } from "#foundation/basics/values/joined-groups.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { edgeSide } from "#foundation/model/references/topology-keys.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { EntityMap } from "#foundation/model/sketch/sketch.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

/**
 * Largest distance at which two ends still count as one corner.
 */
export const SAME_CORNER = 1e-6;

export const sideOf = (edge = ""): string => edgeSide(edge);

export const endsAt = (curve: ProjectedCurve, at: Vec2): boolean =>
  fittedCurveEnds(curve).some((end) => dist2(end, at) <= SAME_CORNER);

export const areJoined = (a: ProjectedCurve, b: ProjectedCurve): boolean =>
  fittedCurveEnds(a).some((end) => fittedCurveEnds(b).some((other) => dist2(end, other) <= SAME_CORNER));

/** Curves that are joined directly or through others, together. */
export const runsOf = (curves: Iterable<ProjectedCurve>): readonly (readonly ProjectedCurve[])[] =>
  joinedGroups(curves, (curve, left) => [...left].filter((other) => areJoined(curve, other)));

export function loopsOf(entities: EntityMap, ids: readonly string[]): readonly (readonly string[])[] {
  const endIds = (id: string): readonly string[] => entityEndpoints(entities.get(id)) ?? [];
  return joinedGroups(ids, (id, left) =>
    [...left].filter((other) => endIds(other).some((end) => endIds(id).includes(end))),
  );
}

/**
 * Each end counts itself, so 2 means exactly one partner: an open end gives 1, a branch 3. An
 * empty list counts as closed.
 */
export const isClosedLoop = (curves: readonly ProjectedCurve[]): boolean =>
  curves
    .flatMap(fittedCurveEnds)
    .every((end, _i, all) => all.filter((other) => dist2(end, other) <= SAME_CORNER).length === 2);

export const boxAround = (curves: readonly ProjectedCurve[]): Box2 =>
  controlPointBox([
    curves.flatMap((curve) => {
      if (curve.kind !== "circle") return fittedCurveEnds(curve);
      // Two opposite corners of the square around it: center (5, 5) and radius 2 give (3, 3) and
      // (7, 7).
      const { c, r } = curve;
      return [sub2(c, [r, r]), add2(c, [r, r])];
    }),
  ]);
