/*
 * Reduces the reference picked for an alignment to a plane, a line or a point in space, from which
 * the motion is then worked out. Axes, planes, sketch profiles and faces are looked up in the
 * evaluated model, and faces go on to faceElement. The point of an element counts as much as its
 * direction, since centring brings the two points together.
 */
import { footOnLine, vecMean, vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AlignReference } from "#foundation/model/references/align-reference.ts";
import type { AxisLine, AxisRef } from "#foundation/model/references/axis-refs.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { requireFace } from "#kernel/references/require-face-and-edge.ts";
import { requireSketchStep } from "#kernel/references/require-sketch.ts";
import { circleAxis, resolveAxis, resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";

/** What a reference stands for in an alignment. */
export type AlignElement =
  | (PointAndNormal & { readonly type: "plane" })
  | (AxisLine & { readonly type: "line" })
  | { readonly type: "point"; readonly point: Vec3 };

export function alignElementOf(context: KernelContext, state: EvaluationState, ref: AlignReference): AlignElement {
  switch (ref.kind) {
    case "axis": {
      const { point, dir } = resolveAxis(context, state, ref.axis);
      return { type: "line", dir, point: sketchLineMiddle(state, ref.axis) ?? point };
    }
    case "plane":
      return { type: "plane", ...resolvePlane(context, state, ref.plane) };
    case "sketch": {
      const { profiles, frame } = requireSketchStep(state, ref.featureId).evaluated;
      const chosen = profiles.filter(({ key }) => ref.regionKey === undefined || key === ref.regionKey);
      const points = chosen.flatMap(({ outline }) => outline);
      if (points.length === 0) throw new FeatureError("Align: the sketch profile no longer exists");
      // The mean of the outline points is not the centre of the area: a side described by more
      // points pulls it that way.
      return { type: "plane", point: vecMean(points), normal: frame.normal };
    }
    case "face":
      return faceElement(context.oc, requireFace(context, state, ref.face));
  }
}

/**
 * Gives the midpoint between the first and last point of a sketch line. For another kind of axis,
 * or a line that is not found, it gives undefined and the caller keeps the resolved point. A line
 * from y = 0 to y = 4 gives y = 2.
 */
function sketchLineMiddle(state: EvaluationState, axis: AxisRef): Vec3 | undefined {
  if (axis.kind !== "sketchLine") return undefined;
  const { curves } = requireSketchStep(state, axis.featureId).evaluated;
  const points = curves.find(({ entityId }) => entityId === axis.entityId)?.points ?? [];
  const [start, end] = [points[0], points.at(-1)];
  return start && end && vecMidpoint(start, end);
}

function faceElement(oc: Oc, { face, geom, topology, index }: ResolvedFace): AlignElement {
  const { id, normal, centroid, surface } = geom;
  // The foot of the face's centroid on the axis makes centring go by the middle of the face, not
  // by wherever the axis has its origin. The side of a cone 9 high that ends in a tip has its
  // centroid 3 above the base.
  const line = ({ point, dir }: AxisLine): AlignElement => ({
    type: "line",
    point: footOnLine(centroid, point, dir),
    dir,
  });
  if (normal) return { type: "plane", point: centroid, normal };
  if (id.type === "cylinder") return line({ point: id.point, dir: id.axis });
  if (surface === "sphere") {
    return { type: "point", point: toVec3(new oc.BRepAdaptor_Surface(face, false).Sphere().Location()) };
  }
  if (surface !== "cone") {
    throw new FeatureError(`Align takes planar, cylindrical, conical or spherical faces (this one is ${surface})`);
  }
  // The axis of a cone is taken from a circular edge. Where none is found, index -1 yields
  // undefined and the error below follows.
  const round = topology.faceEdges[index]?.find((edge) => topology.edgeGeoms[edge]?.curve === "circle");
  const edge = topology.edges[round ?? -1];
  if (!edge) throw new FeatureError("Align: this conical face has no round edge to find its axis");
  return line(circleAxis(oc, edge));
}
