/*
 * Finds round holes from their cylindrical faces and splits each into parts along its axis:
 * straight walls, countersinks and floors. Each part can tell whether walls of a given thickness
 * fill it, and a part that isn't flat can build its core, which is the hole widened by such walls.
 * Cores are built when a caller asks for them with a thickness, not during the search.
 */
import { anyPerpendicular, vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { BodyEdit } from "#kernel/direct/body-edit.ts";
import { detectRoundFeature, type RoundSegment } from "#kernel/direct/round/detect-round-feature.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, rodOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { wallKey } from "../wall-key.ts";

import type { Hole } from "./hole.ts";

/** The round holes whose walls can be added on their own. */
export function roundHolesIn(edit: BodyEdit, featureId: string): readonly Hole[] {
  const { context, body } = edit;
  const found: Hole[] = [];
  const seen = new Set<number>();
  for (const [index, { surface }] of body.faces.entries()) {
    if (surface !== "cylinder" || seen.has(index)) continue;
    const feature = detectRoundFeature(edit, index);
    if (!feature || feature.convex) continue;
    const { axis, segments } = feature;
    // Marked before the check below, so that a hole turned down there isn't detected again from
    // its other cylinders.
    for (const face of segments.flatMap(({ faces }) => faces)) seen.add(face);
    if (!segments.every(canHaveCore)) continue;
    const parts = segments.map((segment) => {
      const key = wallKey(featureId, segment.name.key);
      const coreWith = (thickness: number) =>
        keyNewShapeBy(context, coreOf(context.oc, axis, segment, thickness), () => key);
      // The wider end of a cone decides: one from radius 2 to 3 is filled by walls of 3 mm, not of
      // 2 mm.
      const widest = Math.max(segment.from.radius, segment.to.radius);
      return {
        faces: segment.faces,
        coreOf: segment.surface === "plane" ? null : coreWith,
        fills: (thickness: number) => widest <= thickness,
      };
    });
    found.push(parts);
  }
  return found;
}

/** Whether the part is a wall that goes straight on, a floor, or a countersink at the hole's mouth. */
function canHaveCore({ surface, from, to }: RoundSegment, index: number, { length }: readonly RoundSegment[]): boolean {
  if (surface !== "cone") return true;
  // A cone that narrows along the axis must come first and one that widens must come last, so that
  // its wide end is at an end of the hole. A tip that runs to a point, with radius 0, is turned
  // down.
  return Math.min(from.radius, to.radius) > 0 && index === (from.radius > to.radius ? 0 : length - 1);
}

function coreOf(oc: Oc, { point, dir }: AxisLine, { from, to }: RoundSegment, thickness: number): TopoDS_Shape {
  const at = (t: number) => vecAdd(point, vecScale(dir, t));
  const [start, end] = [from.t - thickness, to.t + thickness];
  const slope = (to.radius - from.radius) / (to.t - from.t);
  if (slope === 0) return rodOf(oc, at(start), dir, from.radius + thickness, end - start);
  // The wall's thickness is measured square to the slanting surface, so the radius grows by more:
  // at a slope of 1, 2 mm walls add 2.83 mm.
  const radiusAt = (t: number) => Math.max(0, from.radius + slope * (t - from.t) + thickness * Math.hypot(1, slope));
  const radial = anyPerpendicular(dir);
  // Half of the lengthwise section: up the axis, then back along the wall. In any other order its
  // sides would cross.
  const outline = [at(start), at(end), ...[end, start].map((t) => vecAdd(at(t), vecScale(radial, radiusAt(t))))];
  return turnOf(oc, polygonFace(oc, outline), point, dir);
}
