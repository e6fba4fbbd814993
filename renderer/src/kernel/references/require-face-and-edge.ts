import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { requireBody } from "./require-body.ts";

/** The face on the body that the reference names; the step is warned when it had to be guessed. */
export const requireFace = (
  { resolveFace }: Pick<KernelContext, "resolveFace">,
  state: EvaluationState,
  ref: FaceRef,
): ResolvedFace => resolveFace(requireBody(state, ref.bodyId), ref, (message) => state.warn(message));

export interface ResolvedEdge {
  readonly edge: TopoDS_Edge;
  readonly geometry: EdgeGeometry;
  /** The faces that meet in it. */
  readonly faces: readonly FaceRecord[];
}

export function requireEdge(
  { resolveEdges }: Pick<KernelContext, "resolveEdges">,
  state: EvaluationState,
  ref: EdgeRef,
): ResolvedEdge {
  const body = requireBody(state, ref.bodyId);
  const { topology, indices } = resolveEdges(body, [ref], (message) => state.warn(message));
  const [index = -1] = indices;
  const [edge, geometry] = [topology.edges[index], topology.edgeGeoms[index]];
  if (!edge || !geometry) throw new Error(`Body "${body.name}" has no edge ${index}`);
  return { edge, geometry, faces: (topology.edgeFaces[index] ?? []).flatMap((face) => body.faces[face] ?? []) };
}

/** Fails with the message unless all references name one body. */
export function requireOneBody(refs: readonly (FaceRef | EdgeRef)[], message: string): void {
  if (new Set(refs.map(({ bodyId }) => bodyId)).size > 1) throw new FeatureError(message);
}
