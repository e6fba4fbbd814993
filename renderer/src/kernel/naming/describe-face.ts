/*
 * Measures one face of a library shape and turns it into plain data: the kind of surface, an
 * identity, the centroid, the area and, for planes alone, a normal. Planes and cylinders are
 * identified by their endless surface, so that two pieces of one plane compare equal. Other
 * surfaces have only their kind, centroid and area to be known by.
 */
import { vecCross, vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { cylinderIdentity } from "./face-identity.ts";

const SURFACE_KIND: Readonly<Partial<Record<string, SurfaceKind>>> = {
  GeomAbs_Plane: "plane",
  GeomAbs_Cylinder: "cylinder",
  GeomAbs_Cone: "cone",
  GeomAbs_Sphere: "sphere",
  GeomAbs_Torus: "torus",
};

/** Without a precision the library errs more on curved faces with winding borders, and takes longer. */
const CURVED_FACE_PRECISION = 1e-3;

export function describeFace(oc: Oc, face: TopoDS_Face): FaceGeometry {
  const adaptor = new oc.BRepAdaptor_Surface(face, false);
  const surface = SURFACE_KIND[adaptor.GetType()] ?? "other";
  const properties = new oc.GProp_GProps();
  if (surface === "plane") oc.BRepGProp.SurfaceProperties(face, properties, false, false);
  else oc.BRepGProp.SurfaceProperties(face, properties, CURVED_FACE_PRECISION, false);
  const centroid = toVec3(properties.CentreOfMass());
  const area = properties.Mass();

  if (surface === "plane") {
    const { point, normal } = faceMidNormal(oc, face);
    // The offset is signed along the normal: a face at height 5 that looks up has offset 5, one
    // that looks down has -5.
    const id = { type: "plane", normal, offset: vecDot(normal, point) } as const;
    return { surface, id, normal, centroid, area };
  }
  if (surface === "cylinder") {
    const { point, normal } = faceMidNormal(oc, face);
    const cylinder = adaptor.Cylinder();
    const line = cylinder.Axis();
    const location = toVec3(line.Location());
    const axis = toVec3(line.Direction());
    // Tells a shaft from a bore with the same axis and radius: on a shaft the normal points away
    // from the axis, in a bore towards it.
    const convex = vecDot(awayFromAxis(point, location, axis), normal) > 0;
    return { surface, id: cylinderIdentity(axis, location, cylinder.Radius(), convex), normal: null, centroid, area };
  }
  return { surface, id: { type: "other", kind: surface, centroid, area }, normal: null, centroid, area };
}

/**
 * Drops the part of the way from the location to the point that runs along the axis: with the axis
 * [0, 0, 1], a way of [3, 0, 7] leaves [3, 0, 0]. Callers can rely on the direction, not on unit
 * length.
 */
function awayFromAxis(point: Vec3, location: Vec3, axis: Vec3): Vec3 {
  const unit = vecNormalize(axis);
  return vecCross(vecCross(unit, vecSub(point, location)), unit);
}
