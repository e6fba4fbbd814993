import { vecAdd, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFatalKernelError } from "#kernel/library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { keyNewShapeBy } from "../../pieces/key-new-shape.ts";
import { polygonFace, turnOf } from "../../solids/prisms-and-turns.ts";
import { bevelSection, mitredRing } from "../facets/mitred-ring.ts";
import { namedBoolean } from "../named-boolean.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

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
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  if (feature.kind !== "chamfer" || (feature.mode ?? "equal") !== "equal") return null;
  const { id, distance } = feature;
  const { oc, volumeOf, isSolidValid } = context;
  const { body, edges, listed } = selected;
  try {
    const outlines = roundedOutlines(context, selected).filter(({ corners }) =>
      corners.some(({ circle }) => circle.radius < 1.001 * distance),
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
      const ring = mitredRing(oc, loop, bevelSection(loop.angle, distance, distance));
      if (!ring) return null;
      removed += ring.volume;
      const named = keyNewShapeBy(context, ring.shape, (_, face) =>
        keyOf(loop.sides[ring.sideOfFace[face] ?? -1]?.edge),
      );
      result = cut("cut", result, named);
      for (const corner of corners) {
        const cone = keyNewShapeBy(context, aroundCone(oc, corner, loop.up, distance), () => keyOf(corner.edge));
        result = cut("cut", result, cone);
        removed -= missingAt(corner, distance);
      }
    }
    // More or less than this would go where something stands or is missing beside the outline.
    const isExact = Math.abs(volumeOf(start.shape) - volumeOf(result.shape) - removed) < VOLUME_NOISE * removed;
    return isExact && isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
  } catch (error) {
    if (isFatalKernelError(oc, error)) throw error;
    // The failure of the plain operation says more.
    return null;
  }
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

/** How much less there is to take off than at a sharp corner. */
function missingAt({ circle: { radius }, turn }: RoundCorner, distance: number): number {
  const left = Math.max(0, radius - distance);
  return (Math.tan(turn / 2) - turn / 2) * (radius ** 2 * distance - (radius ** 3 - left ** 3) / 3);
}
