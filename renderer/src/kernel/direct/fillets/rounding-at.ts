import { vecDot, vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";

import type { BodyEdit } from "../body-edit.ts";

export interface Rounding {
  readonly radius: number;
  /** The edge under it stands out of the body. */
  readonly convex: boolean;
}

/** What the face would be as a fillet. Null where it can't be one of a single radius. */
export function roundingAt(edit: BodyEdit, index: number): Rounding | null {
  const { face, geom } = edit.faceAt(index);
  if (geom.id.type === "cylinder") return geom.id;
  if (geom.surface !== "torus") return null;
  const { oc } = edit.context;
  const torus = new oc.BRepAdaptor_Surface(face, true);
  const [u, v] = [
    (torus.FirstUParameter() + torus.LastUParameter()) / 2,
    (torus.FirstVParameter() + torus.LastVParameter()) / 2,
  ];
  const { point, normal } = faceMidNormal(oc, face);
  const across = vecSub(point, toVec3(torus.Value(u, v + Math.PI)));
  return { radius: vecLength(across) / 2, convex: vecDot(across, normal) > 0 };
}
