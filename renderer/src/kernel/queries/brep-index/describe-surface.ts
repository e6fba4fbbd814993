/*
 * Describes the surface under a face by its kind, its measures and whether the face looks inward,
 * as the wall of a bore does. Planes, cylinders and spheres are read from the library's adaptor.
 * For cones and tori, three circles around the axis are sampled and the shape is worked out from
 * their centres and radii. The side is judged at the middle of the face, and sampling that yields
 * no circle ends in "other".
 */
import type { BRepAdaptor_Surface } from "replicad-opencascadejs";

import {
  vecAcross,
  vecAdd,
  vecDot,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints, type CircleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import type { BrepSurface } from "#kernel/protocol/brep-index.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

type Middle = ReturnType<typeof faceMidNormal>;
type Circles = readonly [CircleThroughPoints, CircleThroughPoints, CircleThroughPoints];

const OTHER: BrepSurface = { surface: "other" };

/** The circle around the axis at a share of the face's second parameter. */
function isoCircle(surface: BRepAdaptor_Surface, share: number): CircleThroughPoints | null {
  const v = surface.FirstVParameter() * (1 - share) + surface.LastVParameter() * share;
  // Mixes the ends of the first parameter: part 0 is one end, part 1 the other.
  const at = (part: number): Vec3 =>
    toVec3(surface.Value(surface.FirstUParameter() * (1 - part) + surface.LastUParameter() * part, v));
  // Stays off both ends, which on a full turn are the same point and would leave only two to draw
  // a circle through.
  return circleThroughPoints(at(0.1), at(0.5), at(0.9));
}

/**
 * Drops the offset along the axis and compares the rest with the normal. For the z axis, a point
 * at [3, 0, 0] with normal [-1, 0, 0] gives -3, so it looks inward.
 */
const looksAtAxis = ({ point, normal }: Middle, origin: Vec3, dir: Vec3): boolean =>
  vecDot(vecAcross(vecSub(point, origin), dir), normal) < 0;
const looksAt = ({ point, normal }: Middle, centre: Vec3): boolean => vecDot(vecSub(point, centre), normal) < 0;

function cone([first, , last]: Circles, middle: Middle): BrepSurface {
  const length = vecDot(vecSub(last.center, first.center), first.axis);
  if (Math.abs(length) < 1e-12) return OTHER;
  // Growth of the radius per unit of axis. Radii 2 and 5 at a distance of 3 give 1: a half angle
  // of 45° and an apex 2 before the first centre. A negative slope flips the axis, so that the
  // cone widens along dir.
  const slope = (last.radius - first.radius) / length;
  const dir = slope < 0 ? vecNegate(first.axis) : first.axis;
  const { radius } = first;
  const apex = vecSub(first.center, vecScale(dir, radius / Math.abs(slope)));
  const halfAngle = Math.atan(Math.abs(slope));
  return {
    surface: "cone",
    axis: { origin: apex, dir },
    radius,
    apex,
    halfAngle,
    inward: looksAtAxis(middle, apex, dir),
  };
}

function torus([first, second, third]: Circles, middle: Middle): BrepSurface {
  const dir = first.axis;
  const inSection = ({ center, radius }: CircleThroughPoints): Vec3 => [
    radius,
    vecDot(vecSub(center, first.center), dir),
    0,
  ];
  // Each circle becomes a point (radius, height) in a section through the axis. Points (11, 0),
  // (8, 3) and (5, 0) lie on a circle around (8, 0) with radius 3: the ring's radius is 8, the
  // tube's 3.
  const tube = circleThroughPoints(inSection(first), inSection(second), inSection(third));
  if (!tube) return OTHER;
  const [radius, height] = tube.center;
  const center = vecAdd(first.center, vecScale(dir, height));
  // The point on the tube's centre line nearest to the middle of the face.
  const inTube = vecAdd(center, vecScale(vecNormalize(vecAcross(vecSub(middle.point, center), dir)), radius));
  return {
    surface: "torus",
    axis: { origin: center, dir },
    radius,
    center,
    minorRadius: tube.radius,
    inward: looksAt(middle, inTube),
  };
}

/** Cones and tori are sampled: the library's adaptors don't hand them out. */
export function describeSurface(oc: Oc, face: TopoDS_Face, record: FaceRecord): BrepSurface {
  if (record.surface === "other") return OTHER;
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const middle = faceMidNormal(oc, face);
  switch (record.surface) {
    case "plane":
      return { surface: "plane", normal: record.normal ?? middle.normal, point: middle.point };
    case "cylinder": {
      const cylinder = surface.Cylinder();
      const [origin, dir] = [toVec3(cylinder.Axis().Location()), toVec3(cylinder.Axis().Direction())];
      return {
        surface: "cylinder",
        axis: { origin, dir },
        radius: cylinder.Radius(),
        inward: looksAtAxis(middle, origin, dir),
      };
    }
    case "sphere": {
      const [center, radius] = [toVec3(surface.Sphere().Location()), surface.Sphere().Radius()];
      const dir = isoCircle(surface, 0.5)?.axis ?? [0, 0, 1];
      return { surface: "sphere", axis: { origin: center, dir }, radius, center, inward: looksAt(middle, center) };
    }
    case "cone":
    case "torus": {
      // The shares avoid the ends, since at the tip of a cone the circle shrinks to a point.
      const [first, second, third] = [0.15, 0.5, 0.85].map((share) => isoCircle(surface, share));
      if (!first || !second || !third) return OTHER;
      return (record.surface === "cone" ? cone : torus)([first, second, third], middle);
    }
  }
}
