/*
 * Turns references to an axis or a plane into plain points and directions in the model as it is
 * now. Each kind of reference has its own branch: world ones are computed, construction ones are
 * read from the datums, and edges, faces and sketch lines are looked up first. An edge that can no
 * longer be found may still give an axis, through the corner where it would be. What is missing or
 * has the wrong shape ends in a `FeatureError`.
 */
import { vecLength, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import { axisVector, type AxisLine, type AxisRef } from "#foundation/model/references/axis-refs.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { faceInPlane } from "./face-in-plane.ts";
import { requireBody } from "./require-body.ts";
import { requireEdge, type ResolvedEdge } from "./require-face-and-edge.ts";
import { requireSketch } from "./require-sketch.ts";
import { sharpCorner } from "./sharp-corner.ts";
import { sketchLineEnds } from "./sketch-line.ts";

type Services = Pick<KernelContext, "oc" | "topologyOf" | "resolveFace" | "resolveEdges" | "noteMoved">;

export function resolveAxis(context: Services, state: EvaluationState, ref: AxisRef): AxisLine {
  switch (ref.kind) {
    case "world":
      return { point: ref.origin ?? [0, 0, 0], dir: axisVector(ref.axis) };
    case "construction": {
      const { frame } = requireDatum(state.datums, "axis", ref.featureId);
      // The axis runs along the normal of the datum's frame, not along one of the directions
      // within it.
      return { point: frame.origin, dir: frame.normal };
    }
    case "edge":
      return edgeAxis(context, state, ref.edge);
    case "sketchLine":
      return sketchLineAxis(state, ref);
  }
}

export function resolvePlane(context: Services, state: EvaluationState, ref: PlaneRef): PointAndNormal {
  switch (ref.kind) {
    case "plane": {
      const { origin, normal } = principalPlaneFrame(ref.plane, ref.offset);
      return { point: origin, normal };
    }
    case "construction": {
      const { center, frame } = requireDatum(state.datums, "plane", ref.featureId);
      // The centre is returned, not the origin of the frame: with the origin at [0, 0, 8] and the
      // centre at [3, 3, 8], the point is [3, 3, 8].
      return { point: center, normal: frame.normal };
    }
    case "face": {
      const { normal, centroid } = faceInPlane(context, state, ref.face);
      if (!normal) throw new FeatureError("The reference face must be planar");
      return { point: centroid, normal };
    }
  }
}

/** The construction plane or axis that the step made. */
export function requireDatum(datums: EvaluationState["datums"], kind: Datum["kind"], featureId: string): Datum {
  const datum = datums.get(featureId);
  // One test covers both an unknown id and a datum of the other kind, so asking for an axis with
  // the id of a plane reads as missing.
  if (datum?.kind !== kind) throw new FeatureError(`Missing reference: construction ${kind} "${featureId}"`);
  return datum;
}

function edgeAxis(context: Services, state: EvaluationState, ref: EdgeRef): AxisLine {
  let resolved: ResolvedEdge;
  try {
    resolved = requireEdge(context, state, ref);
  } catch (error) {
    // Any failure gets here, a missing body included; for that, `requireBody` throws the same
    // message again. If there is no corner either, the first error goes on unchanged.
    const corner = sharpCorner(requireBody(state, ref.bodyId).faces, ref);
    if (corner) return corner;
    throw error;
  }
  const { edge, geometry } = resolved;
  // Straight edges have a direction and need no more. The others go on, and of those only circles
  // have an axis.
  if (geometry.direction) return { point: geometry.midpoint, dir: geometry.direction };
  if (geometry.curve !== "circle") throw new FeatureError("An axis must be a straight or circular edge");
  return circleAxis(context.oc, edge);
}

/** Through the centre of a circular edge. */
export function circleAxis(oc: Oc, edge: TopoDS_Edge): AxisLine {
  // Works for an arc too, since the adaptor gives the full circle beneath it. The edge must be
  // circular, as `edgeAxis` checks before; on another curve `Circle()` throws.
  const axis = new oc.BRepAdaptor_Curve(edge).Circle().Axis();
  return { point: toVec3(axis.Location()), dir: toVec3(axis.Direction()) };
}

function sketchLineAxis(
  state: EvaluationState,
  { featureId, entityId }: Extract<AxisRef, { kind: "sketchLine" }>,
): AxisLine {
  const sketch = requireSketch(state, featureId);
  const [point, end] = sketchLineEnds(sketch, entityId, "An axis must be a straight sketch line");
  // Runs from the first end to the second, so swapping the ends would turn the axis round.
  const along = vecSub(end, point);
  // Has to come before normalizing, as a line of no length has no direction. A line from [1, 2] to
  // [1.05, 2] is refused, while one from [1, 2] to [1, 6] passes and is scaled from length 4 to 1.
  if (vecLength(along) < MIN_FEATURE_SIZE) throw new FeatureError("The axis line is too short");
  return { point, dir: vecNormalize(along) };
}
