/*
 * Divides chosen faces of one body along a sketch or along edges of a body, without taking
 * material away. The source curves are pulled through the body as sheets, the sheets are
 * intersected with the chosen faces, and the resulting traces split the body. Halves at the seam
 * of a round face are joined again before the pieces are named. The state receives the new shape
 * only after the split has been checked, so a refused projection leaves the body in place.
 */
import {
  vecAcross,
  vecCross,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { ProjectEdgesFeature } from "#foundation/model/feature-kinds/modeling/project-edges.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, solidsOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs, reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { handOnMeshOrigin, replaceShape } from "#kernel/model/replace-shape.ts";
import { splitWithHistory } from "#kernel/operations/splitter.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { requireEdge, requireFace, requireOneBody } from "#kernel/references/require-face-and-edge.ts";
import { requireSketch } from "#kernel/references/require-sketch.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { sketchCurveEdges } from "../path/sketch-curve-edges.ts";
import { pullThrough, reachOf, type Reach } from "../through-body.ts";

import { closeSeams } from "./close-seams.ts";

const NOT_SPLIT = "The faces could not be split along the projection";

export function evaluateProjectEdges(
  { id, source, faces: refs }: ProjectEdgesFeature,
  state: EvaluationState,
  context: KernelContext,
): void {
  const { oc } = context;
  requireOneBody(refs, "The faces to project onto must belong to one body");
  const faces = refs.map((ref) => requireFace(context, state, ref));
  const [[firstRef], [first]] = [refs, faces];
  if (!firstRef || !first) throw new FeatureError("Select the faces to project onto");
  const body = requireBody(state, firstRef.bodyId);
  const reach = reachOf(context, body);
  // Projected edges take their direction from the first chosen face, so the order of selection can
  // matter when the faces point different ways.
  const { edges, point, direction } = thrownEdges(context, state, source, first.geom, reach);
  if (edges.length === 0) throw new FeatureError("Nothing to project: the sketch has no curves");

  const sheets = reworded(context, "The projection could not be built", () =>
    edges.map((edge) => pullThrough(oc, edge, point, direction, reach)),
  );
  const traces = reworded(context, "The projection could not be traced on the face", () =>
    faces.flatMap((face) => tracesOn(context, face, compoundOf(oc, sheets), direction)),
  );
  if (traces.length === 0) throw new FeatureError("The projection does not reach the selected faces");

  const divided = failingAs(context, "Project", () => {
    const split = splitAlong(context, body.shape, traces);
    // Dividing faces must not change the number of solids.
    if (solidsOf(oc, split.shape).length !== solidsOf(oc, body.shape).length) {
      throw new FeatureError("The projection split the body apart");
    }
    const { shape, history } = closeSeams(context, split, faces);
    return { shape, faces: context.nameResult(shape, history, [body], state.featureOrder, () => `${id}:piece`) };
  });
  // A trace can lie on a face without dividing it, for example a stroke that ends in its middle;
  // then the face count does not grow.
  if (divided.faces.length <= body.faces.length) {
    throw new FeatureError(
      "The projection does not split the faces (it must cross a face from edge to edge or close a loop on it)",
    );
  }
  handOnMeshOrigin(context, body.shape, divided.shape);
  replaceShape(state, body, divided);
}

/** Loose ends of the traces are left out: an edge that divides nothing would spoil its face. */
function splitAlong(context: KernelContext, shape: TopoDS_Shape, traces: readonly TopoDS_Shape[]): OperationResult {
  const splitBy = (tools: readonly TopoDS_Shape[]): OperationResult =>
    splitWithHistory(context.oc, shape, tools) ?? context.fail(NOT_SPLIT);
  // A trial run with the full traces: only its result shows which pieces have a face on both
  // sides.
  const first = splitBy(traces);
  const { edgeIndexOf, edgeFaces } = context.topologyOf(first.shape);
  // A trace may come through the split cut up or unchanged, so both forms are gathered, and those
  // absent from the result are dropped.
  const pieces = traces
    .flatMap((trace) => first.history.modified(trace).concat(trace))
    .filter((piece) => edgeIndexOf(piece) >= 0);
  const dividing = pieces.filter((piece) => edgeFaces[edgeIndexOf(piece)]?.length === 2);
  // The second run starts again from the untouched shape. It is skipped when nothing is loose, and
  // also when nothing divides, since the caller then refuses with a clearer message.
  const split = dividing.length === 0 || dividing.length === pieces.length ? first : splitBy(dividing);
  // A body that was already invalid is not refused for staying so.
  if (dividing.length > 0 && !context.isSolidValid(split.shape) && context.isSolidValid(shape)) context.fail(NOT_SPLIT);
  return split;
}

interface ThrownEdges {
  readonly edges: readonly TopoDS_Edge[];
  /** Level with the edges. */
  readonly point: Vec3;
  /** Towards the body. */
  readonly direction: Vec3;
}

function thrownEdges(
  context: KernelContext,
  state: EvaluationState,
  source: ProjectEdgesFeature["source"],
  target: FaceGeometry,
  { centre }: Reach,
): ThrownEdges {
  if (source.kind === "sketch") {
    const { origin, normal } = requireSketch(state, source.featureId).frame;
    // The normal is turned towards the centre of the body, so the sketch may lie on either side of
    // it.
    const direction = vecDot(vecSub(centre, origin), normal) >= 0 ? normal : vecNegate(normal);
    return { edges: sketchCurveEdges(context, state, source.featureId, source.curves), point: origin, direction };
  }
  requireOneBody(source.edges, "The projected edges must belong to one body");
  const found = source.edges.map((ref) => requireEdge(context, state, ref));
  const point = found[0]?.geometry.midpoint ?? centre;
  // A flat face is hit squarely, against its normal. A round one has no single normal, so the way
  // goes from the middle of the first edge to the centroid of the face.
  const direction = target.normal ? vecNegate(target.normal) : vecNormalize(vecSub(target.centroid, point));
  // An edge that runs the way it is thrown leaves no trace.
  const across = found.filter(
    ({ geometry }) => !geometry.direction || vecLength(vecCross(geometry.direction, direction)) > 1e-6,
  );
  if (across.length === 0) throw new FeatureError("The projection does not reach the selected faces");
  const edges = across.map(({ edge }) => edge);
  // The furthest place, so that every edge gets through the body.
  const alongWay = (place: Vec3): number => vecDot(place, direction);
  // The smallest value along the way lies furthest back. Thrown downwards, edges at heights 10 and
  // 90 give -10 and -90, so the sheets start level with 90.
  const furthest = sampleEdges(context.oc, edges).toSorted((a, b) => alongWay(a) - alongWay(b))[0];
  return { edges, point: furthest ?? point, direction };
}

/** Where the sheets cross the face; on a cylinder, not where they come out again on its far side. */
function tracesOn(
  context: KernelContext,
  { face, geom }: ResolvedFace,
  sheets: TopoDS_Shape,
  direction: Vec3,
): readonly TopoDS_Edge[] {
  const { oc } = context;
  // The false holds back the computation until the options below are set; Build then runs it.
  const section = new oc.BRepAlgoAPI_Section(face, sheets, false);
  section.SetNonDestructive(true);
  // The split needs the traces as curves on the face too, and the face is the first argument of
  // the section.
  section.ComputePCurveOn1(true);
  section.Approximation(true);
  section.Build(new oc.Message_ProgressRange());
  const traces = section.IsDone() ? context.edgesOf(section.Shape()) : [];
  const { id } = geom;
  if (id.type !== "cylinder") return traces;
  // Keeps points where the surface looks against the throw. Thrown along +X at a post of radius
  // 10, x = -10 is kept and x = 10 is dropped. In a hole the surface looks towards the axis, so
  // the sign turns and the far wall is kept.
  const facesSource = (point: Vec3): boolean => {
    const outwards = vecNormalize(vecAcross(vecSub(point, id.point), id.axis));
    return (id.convex ? 1 : -1) * vecDot(outwards, direction) < -1e-6;
  };
  // By more than its middle, or the place of the seam would decide about a trace that goes all the way round.
  return traces.filter((trace) => sampleEdges(oc, [trace]).slice(1, -1).some(facesSource));
}
