import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/** A trace across the seam of a round face leaves two halves there, which are one piece to the user: joins them. */
export function closeSeams(
  { oc, topologyOf }: KernelContext,
  split: OperationResult,
  targets: readonly ResolvedFace[],
): OperationResult {
  const before = topologyOf(split.shape);
  const seams = targets.flatMap(({ topology, index }) =>
    (topology.faceEdges[index] ?? []).flatMap(
      (edge) => (topology.edgeFaces[edge]?.length === 1 && topology.edges[edge]) || [],
    ),
  );
  const pieces = [...seams, ...seams.flatMap((seam) => split.history.modified(seam))].map(before.edgeIndexOf);
  const joints = new Set(pieces.filter((edge) => before.edgeFaces[edge]?.length === 2));
  if (joints.size === 0) return split;

  const unifier = new oc.ShapeUpgrade_UnifySameDomain(split.shape, false, true, false);
  for (const [index, edge] of before.edges.entries()) if (!joints.has(index)) unifier.KeepShape(edge);
  unifier.Build();
  const shape = unifier.Shape();
  if (!isValidShape(oc, shape)) return split;

  // Its history can't be read, but only the halves change: the new face is the one that has their other edges.
  const after = topologyOf(shape, [split.shape]);
  const merged = after.faces.filter((face) => before.faceIndexOf(face) < 0);
  const successors = (face: TopoDS_Shape): readonly TopoDS_Shape[] => {
    if (after.faceIndexOf(face) >= 0) return [face];
    const edges = (before.faceEdges[before.faceIndexOf(face)] ?? []).flatMap((edge) => before.edges[edge] ?? []);
    const positions = new Set(edges.map(after.edgeIndexOf));
    return merged.filter((other) => after.faceEdges[after.faceIndexOf(other)]?.some((edge) => positions.has(edge)));
  };
  return { shape, history: { ...split.history, modified: (face) => split.history.modified(face).flatMap(successors) } };
}
