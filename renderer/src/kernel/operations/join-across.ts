/*
 * Merges faces with the library's unifier while holding fast each edge that is not a joint, then
 * works out what became of the faces by comparing the topology before and after. The joint numbers
 * are positions in the topology of the incoming shape. Without joints, or when the merged shape
 * isn't valid, the incoming result comes back unchanged.
 */
import { joinedGroups } from "#foundation/basics/values/joined-groups.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { OperationHistory, OperationResult } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { chainHistories } from "./chain-histories.ts";

/** Joins the faces of one surface that meet at these edges of the result, given by their numbers, and no others. */
export function joinAcross(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  result: OperationResult,
  joints: ReadonlySet<number>,
): OperationResult {
  if (joints.size === 0) return result;
  const before = topologyOf(result.shape);
  // Of the three flags only the middle one is set: faces are unified, but edges are not, nor are
  // B-splines concatenated.
  const unifier = new oc.ShapeUpgrade_UnifySameDomain(result.shape, false, true, false);
  for (const [index, edge] of before.edges.entries()) if (!joints.has(index)) unifier.KeepShape(edge);
  unifier.Build();
  const shape = unifier.Shape();
  if (!isValidShape(oc, shape)) return result;
  const joined = historyOfJoining(before, topologyOf(shape, [result.shape]), joints);
  return { ...result, shape, history: chainHistories(result.history, joined) };
}

/** The library's own can't be read, but all edges between others stay: a new face is the one that has those of its parts. */
function historyOfJoining(before: TopologyIndex, after: TopologyIndex, joints: ReadonlySet<number>): OperationHistory {
  const made = new Map<number, readonly TopoDS_Shape[]>();
  const changed = before.faces.flatMap((face, index) => (after.faceIndexOf(face) < 0 ? [index] : []));
  const acrossJoints = (face: number): readonly number[] =>
    (before.faceEdges[face] ?? []).flatMap((edge) => (joints.has(edge) ? (before.edgeFaces[edge] ?? []) : []));
  // If joint 7 lies between faces 2 and 5 and both are gone, they form one group, and both map to
  // the new faces that have one of their remaining edges.
  for (const parts of joinedGroups(changed, acrossJoints)) {
    const edges = new Set(parts.flatMap((face) => before.faceEdges[face] ?? []).map((edge) => before.edges[edge]));
    const positions = new Set([...edges].map((edge) => (edge ? after.edgeIndexOf(edge) : -1)));
    const faces = after.faces.filter(
      (face, index) => before.faceIndexOf(face) < 0 && after.faceEdges[index]?.some((edge) => positions.has(edge)),
    );
    for (const part of parts) made.set(part, faces);
  }
  const modified = (face: TopoDS_Shape) => made.get(before.faceIndexOf(face)) ?? [];
  return {
    modified,
    generated: () => [],
    // A face that stayed has no entry, so it counts as neither modified nor deleted; an empty list
    // means that no new face took over its edges.
    isDeleted: (face) => made.get(before.faceIndexOf(face))?.length === 0,
    free() {},
  };
}
