/*
 * Turns the references of a construction plane or axis into plain geometry: a plane with a drawing
 * size, a cylinder's axis or a single point. The resolvers read the evaluation state without
 * changing it and throw a FeatureError when the referenced geometry has the wrong shape. Mesh
 * measurements arrive as finished numbers, so for them there is just a check of the values.
 */
import { footOnLine, vecDistance, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PointRef } from "#foundation/model/feature-kinds/construction/datum-point.ts";
import type { MeshDatum } from "#foundation/model/feature-kinds/construction/mesh-datum.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceInPlane } from "#kernel/references/face-in-plane.ts";
import { requireEdge, requireFace } from "#kernel/references/require-face-and-edge.ts";
import { circleAxis, resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";

// What construction planes and axes rest on. Sizes say how large a datum is drawn.

const DEFAULT_SIZE = 20;
const WORLD_PLANE_SIZE = 40;

export interface SizedPlane extends PointAndNormal {
  readonly size: number;
}

/**
 * A face of 20 by 20 has an area of 400 and gives 0.75 * 20 = 15. Tiny faces stop at 8 and huge
 * ones at 200, while a zero or NaN area falls back to 20.
 */
export const faceDisplaySize = (area: number): number =>
  area > 0 ? Math.min(Math.max(0.75 * Math.sqrt(area), 8), 200) : DEFAULT_SIZE;

export function resolvePlaneWithSize(context: KernelContext, state: EvaluationState, ref: PlaneRef): SizedPlane {
  if (ref.kind === "face") {
    const { normal, centroid, area } = faceInPlane(context, state, ref.face);
    if (!normal) throw new FeatureError("The reference face must be planar");
    return { point: centroid, normal, size: faceDisplaySize(area) };
  }
  // The || also replaces a stored size of 0, not just a missing datum.
  const size = ref.kind === "plane" ? WORLD_PLANE_SIZE : state.datums.get(ref.featureId)?.size || DEFAULT_SIZE;
  return { ...resolvePlane(context, state, ref), size };
}

/** The axis of a cylindrical face, with the point of it that is level with the middle of the face. */
export function resolveCylinder(
  context: KernelContext,
  state: EvaluationState,
  ref: FaceRef,
  purpose: string,
): AxisLine & { readonly radius: number; readonly area: number } {
  const { id, centroid, area } = requireFace(context, state, ref).geom;
  if (id.type !== "cylinder") throw new FeatureError(`${purpose} needs a cylindrical face`);
  return { point: footOnLine(centroid, id.point, id.axis), dir: id.axis, radius: id.radius, area };
}

/**
 * Stored points are returned as they are, so the finite check is their only guard; the other kinds
 * are read from the edge as it is now and follow the model.
 */
export function resolvePointRef(context: KernelContext, state: EvaluationState, ref: PointRef): Vec3 {
  if (ref.kind === "point" || ref.kind === "meshVertex") {
    if (!ref.point.every(Number.isFinite)) throw new FeatureError("A point must have finite coordinates");
    return ref.point;
  }
  const { edge, geometry } = requireEdge(context, state, ref.edge);
  // The remembered place picks the end, so a swapped edge direction doesn't change the choice. At
  // equal distances the start wins.
  if (ref.kind === "edgeEnd") {
    const [start, end] = curveEnds(context.oc, edge);
    return vecDistance(start, ref.near) <= vecDistance(end, ref.near) ? start : end;
  }
  if (ref.kind === "edgeMid") return geometry.midpoint;
  if (geometry.curve !== "circle") throw new FeatureError("A centre point needs a circular edge");
  return circleAxis(context.oc, edge).point;
}

/** Whether what the window measured on a mesh can be used. */
export const isSoundMeshDatum = ({ point, size }: MeshDatum, direction: Vec3): boolean =>
  [...point, ...direction, size].every(Number.isFinite) && vecLength(direction) >= 1e-9;
