/*
 * Compares a few points of each surface of revolution with the axes and radii of the shape's true
 * cylinders. One match is enough, and without surfaces of either kind the answer is false.
 */
import { vecCross, vecDistance, vecLength, vecMidpoint, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";

/** In millimetres. */
const ON_SURFACE = 1e-4;

/**
 * Whether a face that is round only by its shape, as IGES files write cylinders, lies on the same cylinder as another
 * one that is known to be round.
 */
export function hasUnnamedCylinder(oc: Oc, shape: TopoDS_Shape): boolean {
  const surfaces = facesOf(oc, shape).map((face) => new oc.BRepAdaptor_Surface(face, true));
  const turned = surfaces.filter((surface) => surface.GetType() === "GeomAbs_SurfaceOfRevolution");
  if (turned.length === 0) return false;
  const cylinders = surfaces.flatMap((surface) => {
    if (surface.GetType() !== "GeomAbs_Cylinder") return [];
    const cylinder = surface.Cylinder();
    const axis = cylinder.Axis();
    // The direction has length one, so the length of a cross product with it is the distance from
    // the axis.
    return { point: toVec3(axis.Location()), along: toVec3(axis.Direction()), radius: cylinder.Radius() };
  });
  return turned.some((surface) => {
    const [u, v, end] = [surface.FirstUParameter(), surface.FirstVParameter(), surface.LastVParameter()];
    const at = (angle: number, height: number): Vec3 => toVec3(surface.Value(u + angle, height));
    // Both ends and three angles, in radians from the start of the face, so that a surface about
    // another axis doesn't pass by touching at one place.
    const places = [at(0, v), at(0, end), at(0.5, v), at(1, end)];
    // A barrel can have the right radius at both ends, but the middle of its side lies off the
    // straight line between them.
    const isStraight = vecDistance(at(0, (v + end) / 2), vecMidpoint(at(0, v), at(0, end))) < ON_SURFACE;
    return (
      isStraight &&
      cylinders.some(({ point, along, radius }) =>
        places.every((place) => Math.abs(vecLength(vecCross(vecSub(place, point), along)) - radius) < ON_SURFACE),
      )
    );
  });
}
