import { vecAdd, vecCross, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { bevelRing } from "./bevel-ring.ts";
import { roundedOutlines, type RoundCorner } from "./rounded-outlines.ts";

/** What the volume may be off by, as a share of what the chamfer changes. */
const VOLUME_NOISE = 1e-4;

/**
 * Bevels the outline of a flat face by more than the radius of its round corners, where the library gives up: the cone at
 * such a corner ends in its tip, and above that the bevels of the two sides meet. Null where there is no such corner, or
 * where the chamfer doesn't fit.
 */
export function chamferPastCorners(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  if (feature.kind !== "chamfer" || (feature.mode ?? "equal") !== "equal") return null;
  const { id, distance } = feature;
  const { oc, volumeOf, isSolidValid } = context;
  const { body, edges, listed } = selected;
  return unlessItFails(context, () => {
    const outlines = roundedOutlines(context, selected).filter(({ corners }) =>
      corners.some(({ circle, isInside }) => !isInside && circle.radius < 1.001 * distance),
    );
    if (outlines.length === 0) return null;
    const own = new Set(outlines.flatMap((outline) => outline.edges));
    const rest = edges.filter((edge) => !own.has(edge));
    const start = rest.length > 0 ? plainBlend(feature, featureOrder, context, { ...selected, edges: rest }) : body;
    if (typeof start === "string") return null;

    const cut = namedBoolean(context, featureOrder, id);
    let result: NamedShape = start;
    let removed = 0;
    for (const { loop, corners, edges: around } of outlines) {
      const keyOf = (edge = -1): string => {
        const known = listed.indexOf(edge);
        return `${id}:chamfer:${known < 0 ? listed.findIndex((other) => around.includes(other)) : known}`;
      };
      const ring = bevelRing(oc, loop, distance);
      if (!ring) return null;
      removed += ring.volume;
      const partOf = (corner: RoundCorner, make: typeof aroundCone): NamedShape =>
        keyNewShapeBy(context, make(oc, corner, loop.up, distance), () => keyOf(corner.edge));
      const named = keyNewShapeBy(context, ring.shape, (_, face) =>
        keyOf(loop.sides[ring.sideOfFace[face] ?? -1]?.edge),
      );
      const sides = corners
        .filter(({ isInside }) => isInside)
        .reduce((tool, corner) => cut("cut", tool, partOf(corner, insideCorner)), named);
      result = cut("cut", result, sides);
      for (const corner of corners) {
        result = cut("cut", result, partOf(corner, corner.isInside ? besideArc : aroundCone));
        removed -= missingAt(corner, distance);
      }
    }
    // More or less than this would go where something stands or is missing beside the outline.
    const isExact = Math.abs(volumeOf(start.shape) - volumeOf(result.shape) - removed) < VOLUME_NOISE * removed;
    return isExact && isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
  });
}

/** What lies outside the cone that the chamfer leaves of a round corner, and a little of the air around. */
function aroundCone(oc: Oc, { circle, start, turn }: RoundCorner, up: Vec3, distance: number): TopoDS_Shape {
  const { centre, radius } = circle;
  const out = vecNormalize(vecSub(start, centre));
  const air = distance / 4;
  const at = (outwards: number, upwards: number): Vec3 =>
    [vecScale(out, outwards), vecScale(up, upwards)].reduce(vecAdd, centre);
  const tip = radius - distance;
  const inner = tip < air ? [at(0, tip), at(0, air)] : [at(tip - air, air)];
  const section = polygonFace(oc, [...inner, at(radius + air, air), at(radius + air, -distance - air)]);
  return turnOf(oc, section, centre, up, turn);
}

/** The room between the two sides at an inside corner, from the middle of its arc to beyond the chamfer. */
function insideCorner(oc: Oc, { circle, start, turn }: RoundCorner, up: Vec3, distance: number): TopoDS_Shape {
  const { centre, radius } = circle;
  const out = vecNormalize(vecSub(start, centre));
  const along = vecCross(out, up);
  const reach = radius + 2 * distance;
  const at = (outwards: number, onwards: number): Vec3 =>
    [vecScale(out, reach * outwards), vecScale(along, reach * onwards), vecScale(up, -2 * distance)].reduce(
      vecAdd,
      centre,
    );
  const corners = [at(0, 0), at(1, 0), at(1, Math.tan(turn / 2)), at(Math.cos(turn), Math.sin(turn))];
  return prismOf(oc, polygonFace(oc, corners), vecScale(up, 4 * distance));
}

/** What the chamfer takes off beside the arc of an inside corner, and a little of the air around. */
function besideArc(oc: Oc, { circle, start, turn }: RoundCorner, up: Vec3, distance: number): TopoDS_Shape {
  const { centre, radius } = circle;
  const out = vecNormalize(vecSub(start, centre));
  const air = Math.min(distance, radius) / 4;
  const at = (outwards: number, upwards: number): Vec3 =>
    [vecScale(out, outwards), vecScale(up, upwards)].reduce(vecAdd, centre);
  const section = [at(radius - air, -distance - air), at(radius + distance + air, air), at(radius - air, air)];
  return turnOf(oc, polygonFace(oc, section), centre, vecScale(up, -1), turn);
}

/** How much less there is to take off than at a sharp corner. */
function missingAt({ circle: { radius }, turn, isInside }: RoundCorner, distance: number): number {
  const end = isInside ? radius + distance : Math.max(0, radius - distance);
  const swept = Math.abs(radius ** 2 * distance - Math.abs(radius ** 3 - end ** 3) / 3);
  return (Math.tan(turn / 2) - turn / 2) * swept;
}
