/*
 * Makes the pieces of an emboss on a cylinder or cone. One development, shared by all regions,
 * says where sketch points land on the surface. Each region is checked for fit, drawn as a face on
 * the outermost of the two offset surfaces and thickened inwards to the other. The resulting faces
 * are told apart by their distance from the axis. Angles are arranged so that a profile lies
 * opposite the surface's seam, and the fit check keeps it from reaching that seam.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecCross, vecDot, vecLength, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { EmbossFeature } from "#foundation/model/feature-kinds/modeling/emboss.ts";
import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { thickenFace } from "#kernel/direct/slabs/thicken-face.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShape } from "#kernel/operations/pieces/key-new-shape.ts";
import { resolveRegions } from "#kernel/sketches/resolve-profiles.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { developedExtent, developSurface, type Development, type RoundSurface } from "./develop.ts";
import { wrappedFace, type Wrapping } from "./wrapped-face.ts";

/** One solid for each region; each reaches past the surface by the overlap, so that no faces coincide. */
export function embossWrapped(
  context: KernelContext,
  state: EvaluationState,
  feature: EmbossFeature,
  surface: RoundSurface,
  overlap: number,
): readonly NamedShape[] {
  const { profile, depth, rotation = 0, shift = 0 } = feature;
  if (profile.kind !== "sketch") throw new FeatureError("Wrapping onto a round face needs a sketch profile");
  const { sketch, regions } = resolveRegions(state, profile);
  // The axis lies parallel to the sketch plane when it is square to the plane's normal, so their
  // dot product has to vanish.
  if (Math.abs(vecDot(sketch.frame.normal, surface.axis)) > 1e-6) {
    throw new FeatureError(`Wrapping needs a sketch plane parallel to the ${surface.kind} axis`);
  }
  // All regions go in at once: on a cone they share one mean height, and so keep their places
  // relative to each other.
  const development = developSurface(
    surface,
    sketch.frame,
    regions.map(({ region }) => region),
    shift,
  );
  if (surface.kind === "cylinder" && surface.radius + depth <= MIN_FEATURE_SIZE / 10) {
    throw new FeatureError(
      `Engraving ${formatMm(-depth)} mm deep would cut through the cylinder (radius ${formatMm(surface.radius)} mm)`,
    );
  }
  // Signed offsets from the surface. With an overlap of 0.02, a depth of 1.5 gives [1.5, -0.02]
  // and a depth of -2 gives [0.02, -2]. The overlap end is the base in both cases.
  const [outer, inner] = depth > 0 ? [depth, -overlap] : [overlap, depth];
  const [outerRole, innerRole] = depth > 0 ? ["top", "base"] : ["base", "floor"];
  const wrapping = wrappingAt(context.oc, surface, development, outer, toRadians(rotation));

  return regions.map(({ region, profileIndex }, place) => {
    requireFit(region, development, surface, depth);
    return reworded(context, `Emboss could not wrap profile ${place + 1}`, () => {
      // The face lies at the outer offset, so the thickness is negative and leads towards the
      // axis: -1.52 and -2.02 for the depths above.
      const solid = thickenFace(context, wrappedFace(context.oc, region, wrapping), inner - outer);
      if (!context.isSolidValid(solid)) throw new FeatureError("Emboss could not thicken the wrapped profile");
      const faces = context.describeShape(solid);
      // Faces that are not parallel to the surface count as infinitely low. The largest distance
      // left belongs to the outer face, and the others are compared with it.
      const outermost = Math.max(...faces.map((face) => distanceFromAxis(surface, face) ?? -Infinity));
      // The faces already described are handed on in place of a second description, so the roles
      // are judged on the same records that gave `outermost`.
      return keyNewShape({ ...context, describeShape: () => faces }, feature.id, profileIndex, solid, (face) => {
        const distance = distanceFromAxis(surface, face);
        if (distance === null) return "side";
        return distance > outermost - 1e-6 ? outerRole : innerRole;
      });
    });
  });
}

function requireFit({ outer }: SketchProfile, development: Development, surface: RoundSurface, depth: number): void {
  const { kind } = surface;
  const { minS, maxS, turn } = developedExtent(outer, development);
  // Holes lie within the outer loop, so measuring that one is enough. Written as a negated "less
  // than", the test also refuses NaN. On a radius of 10 the limit is 61.6 mm.
  if (!(maxS - minS < 0.98 * turn)) {
    throw new FeatureError(
      `The profile (${formatMm(maxS - minS)} mm wide) does not fit around the ${kind} (circumference ${formatMm(turn)} mm)`,
    );
  }
  const radius = turn / (2 * Math.PI);
  // The cone's normal leans by its half angle, so a depth changes the radius by its cosine: at
  // 10°, engraving 1 mm takes 0.985 mm off. The least radius that the loop meets is the critical
  // one. For cylinders the caller has made this check.
  if (surface.kind === "cone" && radius + depth * Math.cos(surface.half) <= MIN_FEATURE_SIZE / 10) {
    throw new FeatureError(
      `Engraving ${formatMm(-depth)} mm deep would cut through the cone (radius ${formatMm(radius)} mm)`,
    );
  }
  // Being narrow is not enough, as a profile far to one side could still cross the seam half a
  // turn away.
  if (!(Math.max(-minS, maxS) < 0.495 * turn)) {
    throw new FeatureError(
      `The profile wraps more than halfway around the ${kind} from its centre; move it towards the sketch centre line`,
    );
  }
}

/** On the surface moved along its normals by the offset, with its seam opposite the profiles. */
function wrappingAt(
  oc: Oc,
  surface: RoundSurface,
  { facing, place }: Development,
  offset: number,
  rotation: number,
): Wrapping {
  const { point, axis } = surface;
  // The opposite of `facing` after turning it about the axis by the rotation. The rotation is thus
  // carried by the surface's placement, and `native` needs no term for it.
  const seam = vecAdd(vecScale(facing, -Math.cos(rotation)), vecScale(vecCross(axis, facing), -Math.sin(rotation)));
  const axesAt = (height: number) =>
    new oc.gp_Ax3(
      new oc.gp_Pnt(...vecAdd(point, vecScale(axis, height))),
      new oc.gp_Dir(...axis),
      new oc.gp_Dir(...seam),
    );
  const native = (at: Vec2): Vec2 => {
    // Angles are measured from the seam, so half a turn is added to reach the facing side. With
    // the limit of 49.5 % to either side, they stay between 0.01π and 1.99π and do not wrap over.
    const [angle, along] = place(at);
    return [Math.PI + angle, along];
  };
  if (surface.kind === "cylinder") {
    // Angles were worked out with the original radius, so lengths are true on the face itself and
    // not on the offset surface.
    return { surface: new oc.Geom_CylindricalSurface(axesAt(0), surface.radius + offset), native, affine: true };
  }
  const { half } = surface;
  // Moving a cone outwards along its normals shifts the axis point back by offset × sin and widens
  // it there by offset × cos. At 10° and 1 mm that is 0.174 and 0.985. The distance along the
  // surface keeps its meaning, so `native` serves unchanged. The offset is the outer one and hence
  // positive, which keeps the radius positive.
  return {
    surface: new oc.Geom_ConicalSurface(axesAt(-offset * Math.sin(half)), half, offset * Math.cos(half)),
    native,
    affine: false,
  };
}

/** For a face that is parallel to the surface, a measure that grows outwards. */
function distanceFromAxis({ kind, point, axis }: RoundSurface, { id, surface, centroid }: FaceGeometry): number | null {
  if (surface !== kind) return null;
  // A cylinder's radius is known exactly. For a cone the centroid's distance from the axis stands
  // in, which is good for comparing the two faces of one piece but is no radius.
  return id.type === "cylinder" ? id.radius : vecLength(vecCross(vecSub(centroid, point), axis));
}
