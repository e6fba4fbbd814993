import type { Oc } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { withReplacements } from "./join-corners.ts";

/**
 * The result with a straight edge wherever the library takes one between two corners for a point, as it may where two
 * bevels that meet in a ridge run into a wall: files would leave it out.
 */
export function restoreLengths(oc: Oc, result: OperationResult): OperationResult {
  const restored = edgesOf(oc, result.shape).flatMap((edge) => {
    if (!oc.BRep_Tool.Degenerated(edge)) return [];
    const [start, end] = explore(oc, edge.Oriented("TopAbs_FORWARD"), "TopAbs_VERTEX");
    if (!start || !end || start.IsSame(end)) return [];
    const line = new oc.BRepBuilderAPI_MakeEdge(oc.TopoDS.Vertex(start), oc.TopoDS.Vertex(end));
    return line.IsDone() ? [[line.Edge(), edge] as const] : [];
  });
  if (restored.length === 0) return result;
  const mended = withReplacements(oc, result, restored);
  return isValidShape(oc, mended.shape) || !isValidShape(oc, result.shape) ? mended : result;
}
