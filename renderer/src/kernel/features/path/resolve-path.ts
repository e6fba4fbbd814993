/*
 * Turns a reference to a line, a sketch region, sketch curves or body edges into one connected
 * path. looseEdges collects the edges for each kind, chainEdges puts them in order, and edgePath
 * measures them. The chain is then joined once as a test, so that edges that do not connect are
 * reported here in terms of what was selected.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { chainEdges } from "#kernel/library/geometry/chain-edges.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import { copyOf, edgesOf } from "#kernel/library/shapes.ts";
import { connectEdges } from "#kernel/library/wires.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { outerWireOnly } from "#kernel/operations/pieces/closed-solid.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { edgePath, type EdgePath } from "./edge-path.ts";
import { sketchCurveEdges } from "./sketch-curve-edges.ts";

/** The path as connected edges that belong to no body. */
export function resolvePath(context: KernelContext, state: EvaluationState, ref: PathRef): EdgePath {
  const { oc, isFailure, describeError } = context;
  const path = edgePath(oc, chainEdges(oc, looseEdges(context, state, ref)));
  // Written as a negation so that a length that is not a number is refused too.
  if (path.edges.length === 0 || !(path.curve.length > 0)) throw tooShort();
  try {
    // The result is dropped; the call matters because it throws where the edges cannot be joined.
    connectEdges(oc, path.edges, path.closed);
  } catch (error) {
    // What the context counts as a failure passes unchanged; other errors are reworded for the
    // user.
    if (isFailure(error)) throw error;
    const what = ref.kind === "edges" ? "edges" : "curves";
    throw new FeatureError(`Path ${what} must form one connected chain (${describeError(error)})`);
  }
  return path;
}

const tooShort = () => new FeatureError(`The sweep path must be at least ${MIN_FEATURE_SIZE} mm long`);

/**
 * The switch has no default, so the compiler reports a new kind of reference that is not handled
 * here.
 */
function looseEdges(context: KernelContext, state: EvaluationState, ref: PathRef): readonly TopoDS_Edge[] {
  const { oc } = context;
  switch (ref.kind) {
    case "line":
      // Checked before the edge is made, as two equal points give no line to build on. The
      // negation also refuses coordinates that are not numbers.
      if (!(vecDistance(ref.start, ref.end) >= MIN_FEATURE_SIZE)) throw tooShort();
      return [new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Pnt(...ref.start), new oc.gp_Pnt(...ref.end)).Edge()];
    case "sketch":
      // A region contributes the edges of its outer wire.
      return resolveProfiles(context, state, { ...ref, regions: [ref.region] }).flatMap(({ face }) =>
        edgesOf(oc, outerWireOnly(oc, face)),
      );
    case "sketchCurves":
      if (ref.curves.length === 0) throw new FeatureError("Select at least one path curve");
      // The set drops repeated ids and keeps the order of first mention: a, b, a becomes a, b.
      return sketchCurveEdges(context, state, ref.featureId, [...new Set(ref.curves)], "path curve");
    case "edges":
      return copiedEdges(context, state, ref.edges);
  }
}

function copiedEdges(
  { oc, resolveEdges }: KernelContext,
  state: EvaluationState,
  refs: readonly EdgeRef[],
): readonly TopoDS_Edge[] {
  const [first] = refs;
  if (!first) throw new FeatureError("Select at least one path edge");
  // The edges are resolved in the topology of a single body, that of the first reference.
  if (refs.some(({ bodyId }) => bodyId !== first.bodyId)) throw new FeatureError("Path edges must belong to one body");
  const { topology, indices } = resolveEdges(requireBody(state, first.bodyId), refs, (message) => state.warn(message));
  // Different references may resolve to the same edge, so the indices are made unique here, after
  // resolving. Copies are used to keep the path apart from the body.
  return rawEdges(topology, [...new Set(indices)]).map((edge) => oc.TopoDS.Edge(copyOf(oc, edge)));
}
