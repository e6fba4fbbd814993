import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecCross, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FULL_TURN, curvePoint } from "#foundation/geometry/curves/curve.ts";
import type { ProfileLoop, SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

/** The point of a cone is its apex, and its axis runs towards the wide end. */
export type RoundSurface =
  | { readonly kind: "cylinder"; readonly point: Vec3; readonly axis: Vec3; readonly radius: number }
  | { readonly kind: "cone"; readonly point: Vec3; readonly axis: Vec3; readonly half: number };

/** How a sketch beside a round surface is laid onto it, so that all lengths stay. */
export interface Development {
  /** Square to the axis, towards the sketch. */
  readonly facing: Vec3;
  /** A point of the sketch as its angle from `facing`, and its distance along the surface from the axis's point. */
  readonly place: (point: Vec2) => Vec2;
  /** At such a distance. */
  readonly radiusAt: (along: number) => number;
}

export function developSurface(
  surface: RoundSurface,
  frame: PlaneFrame,
  regions: readonly SketchProfile[],
  shift: number,
): Development {
  const { point: origin, axis } = surface;
  const distance = vecDot(vecSub(frame.origin, origin), frame.normal);
  // A plane through the axis has no side of its own: its text goes where it can be read.
  const facing = Math.abs(distance) < 1e-9 ? vecCross(frame.u, frame.v) : vecScale(frame.normal, Math.sign(distance));
  const sideways = vecNormalize(vecCross(axis, facing));
  const beside = (point: Vec2): Vec2 => {
    const offset = vecSub(planePoint(frame, ...point), origin);
    return [vecDot(offset, sideways), vecDot(offset, axis)];
  };
  if (surface.kind === "cylinder") {
    const place = (point: Vec2): Vec2 => {
      const [x, y] = beside(point);
      return [x / surface.radius, y + shift];
    };
    return { facing, place, radiusAt: () => surface.radius };
  }

  // Unrolled, a cone is a sector; the profiles keep their mean height on it.
  const heights = regions.flatMap(({ outer }) => outer.pieces.map(({ curve }) => beside(curvePoint(curve, 0.5))[1]));
  const height = heights.reduce((sum, each) => sum + each, 0) / heights.length;
  const slant = height / Math.cos(surface.half) + shift;
  if (height <= 0 || slant <= 0) {
    throw new FeatureError("Wrapping onto a cone needs the profile beside the cone, not past its apex");
  }
  const sin = Math.sin(surface.half);
  const place = (point: Vec2): Vec2 => {
    const [x, y] = beside(point);
    return [Math.atan2(x, slant + y - height) / sin, Math.hypot(x, slant + y - height)];
  };
  return { facing, place, radiusAt: (along) => along * sin };
}

/** How far a loop reaches round the surface to either side, and the least circumference that it meets. */
export function developedExtent({ pieces }: ProfileLoop, { place, radiusAt }: Development) {
  let [minS, maxS, turn] = [Infinity, -Infinity, Infinity];
  for (const { curve } of pieces) {
    const count = 16 * (curve.kind === "bezier" ? curve.segs.length : 1);
    for (let index = 0; index <= count; index++) {
      const [angle, along] = place(curvePoint(curve, index / count));
      const radius = radiusAt(along);
      [minS, maxS, turn] = [
        Math.min(minS, angle * radius),
        Math.max(maxS, angle * radius),
        Math.min(turn, FULL_TURN * radius),
      ];
    }
  }
  return { minS, maxS, turn };
}
