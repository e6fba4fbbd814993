/*
 * Calculates face records anew after a placement, a shift or a change of side, without measuring
 * in the library. The identity moves together with centroid and normal, because later comparisons
 * go by it. Area, keys and aliases are carried over, as rigid moves change none of them.
 */
import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { FaceGeometry, FaceIdentity } from "#kernel/topology/face-record.ts";

import { cylinderIdentity } from "./face-identity.ts";

/** The record of the face after the placement: its keys stay. */
export const transformFaceRecord = <Face extends FaceGeometry>(face: Face, placement: RigidTransform): Face => ({
  ...face,
  id: transformIdentity(face.id, placement),
  normal: face.normal && transformDirectionBy(placement, face.normal),
  centroid: transformPointBy(placement, face.centroid),
});

function transformIdentity(id: FaceIdentity, placement: RigidTransform): FaceIdentity {
  if (id.type === "other") return { ...id, centroid: transformPointBy(placement, id.centroid) };
  if (id.type === "cylinder") {
    const axis = transformDirectionBy(placement, id.axis);
    // Goes through the same normal form as measured cylinders, as a turn may reverse the axis or
    // leave the point elsewhere along it. A mirror keeps convex, since the normal and the way from
    // the axis are mirrored alike.
    return cylinderIdentity(axis, transformPointBy(placement, id.point), id.radius, id.convex);
  }
  const normal = transformDirectionBy(placement, id.normal);
  // The plane's point nearest the origin stands for the whole plane.
  const point = transformPointBy(placement, vecScale(id.normal, id.offset));
  return { type: "plane", normal, offset: vecDot(normal, point) };
}

/**
 * A shift leaves directions alone, so the normal stays.
 */
export const translateFaceRecord = <Face extends FaceGeometry>(face: Face, vector: Vec3): Face => ({
  ...face,
  id: translateIdentity(face.id, vector),
  centroid: vecAdd(face.centroid, vector),
});

function translateIdentity(id: FaceIdentity, vector: Vec3): FaceIdentity {
  if (id.type === "other") return { ...id, centroid: vecAdd(id.centroid, vector) };
  if (id.type === "cylinder") return cylinderIdentity(id.axis, vecAdd(id.point, vector), id.radius, id.convex);
  // Only the shift along the normal counts: a plane facing up at 5, shifted by [5, -7, 11], gets
  // offset 16.
  return { ...id, offset: id.offset + vecDot(id.normal, vector) };
}

/** The same face seen from its other side. */
export const flipFaceRecord = <Face extends FaceGeometry>(face: Face): Face => ({
  ...face,
  id: flipIdentity(face.id),
  normal: face.normal && vecScale(face.normal, -1),
});

function flipIdentity(id: FaceIdentity): FaceIdentity {
  // Both signs change together, so the plane still holds the same points.
  if (id.type === "plane") return { ...id, normal: vecScale(id.normal, -1), offset: -id.offset };
  return id.type === "cylinder" ? { ...id, convex: !id.convex } : id;
}
