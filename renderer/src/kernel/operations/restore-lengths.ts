import { isFlatFace } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import { edgesOf, edgeVertices, facesOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { withReplacements } from "./join-corners.ts";

/**
 * The result with an edge wherever the library takes one between two corners for a point, as it may where two bevels that
 * meet in a ridge run into a wall, or one round and one straight bevel into each other: files would leave it out.
 */
export function restoreLengths(oc: Oc, result: OperationResult): OperationResult {
  const restored = edgesOf(oc, result.shape).flatMap((edge) => {
    if (!oc.BRep_Tool.Degenerated(edge)) return [];
    const [start, end] = edgeVertices(oc, edge);
    if (start.IsSame(end)) return [];
    const round = facesOf(oc, result.shape).find(
      (face) => !isFlatFace(oc, face) && edgesOf(oc, face).some((other) => other.IsSame(edge)),
    );
    const drawn = round ? alongBorder(oc, edge, round) : new oc.BRepBuilderAPI_MakeEdge(start, end);
    return drawn.IsDone() ? [[drawn.Edge(), edge] as const] : [];
  });
  if (restored.length === 0) return result;
  const mended = withReplacements(oc, result, restored);
  return isValidShape(oc, mended.shape) || !isValidShape(oc, result.shape) ? mended : result;
}

function alongBorder(oc: Oc, edge: TopoDS_Edge, face: TopoDS_Face) {
  const border = new oc.BRepAdaptor_Curve2d(edge, face);
  const maker = new oc.BRepBuilderAPI_MakeEdge(
    border.Curve(),
    oc.BRep_Tool.Surface(face),
    ...edgeVertices(oc, edge),
    border.FirstParameter(),
    border.LastParameter(),
  );
  if (maker.IsDone()) oc.BRepLib.BuildCurve3d(maker.Edge());
  return maker;
}
