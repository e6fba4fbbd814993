import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { joinAcross } from "#kernel/operations/join-across.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/** A trace across the seam of a round face leaves two halves there, which are one piece to the user: joins them. */
export function closeSeams(
  context: KernelContext,
  split: OperationResult,
  targets: readonly ResolvedFace[],
): OperationResult {
  const { edgeIndexOf, edgeFaces } = context.topologyOf(split.shape);
  const seams = targets.flatMap(({ topology, index }) =>
    (topology.faceEdges[index] ?? []).flatMap(
      (edge) => (topology.edgeFaces[edge]?.length === 1 && topology.edges[edge]) || [],
    ),
  );
  const pieces = [...seams, ...seams.flatMap((seam) => split.history.modified(seam))].map(edgeIndexOf);
  return joinAcross(context, split, new Set(pieces.filter((edge) => edgeFaces[edge]?.length === 2)));
}
