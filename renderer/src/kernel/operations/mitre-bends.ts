import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { DistinctShapes, numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { edgesOf, edgeVertices, explore, facesOf } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import type { TangentChains } from "#kernel/topology/tangent-chains.ts";

import { bendJoints, type BendJoint } from "./bend-joints.ts";
import { withReplacements } from "./join-corners.ts";

/** In millimetres. */
const PRECISION = 1e-7;

/**
 * The blended result with a mitre wherever two straight edges bend a little: below 6° the library takes them for one
 * smooth curve, ends both blends square to the first of them, and leaves a gap there.
 */
export function mitreBends(oc: Oc, result: OperationResult, chains: TangentChains["chains"]): OperationResult {
  const joints = bendJoints(oc, result.history, chains);
  if (joints.length === 0) return result;
  const moved = new DistinctShapes<TopoDS_Vertex>(oc);
  const corners: TopoDS_Vertex[] = [];
  for (const [end, place] of joints.flatMap(({ ends }) => ends)) {
    corners[moved.add(end, () => end)] ??= new oc.BRepBuilderAPI_MakeVertex(new oc.gp_Pnt(...place)).Vertex();
  }
  const joined = numberedShapes(
    oc,
    joints.map(({ edge }) => edge),
  );
  const drawn: TopoDS_Edge[] = [];
  const replaced: (readonly [TopoDS_Shape, TopoDS_Shape])[] = [];
  for (const edge of edgesOf(oc, result.shape)) {
    const before = edgeVertices(oc, edge);
    if (before.every((vertex) => moved.indexOf(vertex) < 0)) continue;
    const [start, end] = before.map((vertex) => corners[moved.indexOf(vertex)] ?? vertex);
    const joint = joints[joined.indexOf(edge)];
    const other = start && end && edgeTo(oc, edge, joint, start, end);
    // Blends that are wider than a side is long leave nothing of it.
    if (!other) return result;
    drawn.push(other);
    replaced.push([other, edge]);
  }
  for (const [index, corner] of corners.entries()) {
    const former = moved.items[index];
    if (former) replaced.push([corner, former]);
  }
  const mitred = withReplacements(oc, result, replaced);
  placeOnFaces(oc, mitred.shape, drawn);
  return mitred;
}

/** The edge between other corners; null if it would turn round. */
function edgeTo(
  oc: Oc,
  edge: TopoDS_Edge,
  joint: BendJoint | undefined,
  start: TopoDS_Vertex,
  end: TopoDS_Vertex,
): TopoDS_Edge | null {
  const curve = joint ? joint.ellipse : oc.BRep_Tool.Curve(edge, 0, 0).returnValue;
  const maker = curve ? new oc.BRepBuilderAPI_MakeEdge(curve, start, end) : new oc.BRepBuilderAPI_MakeEdge(start, end);
  if (!maker.IsDone()) return null;
  const other = maker.Edge();
  const [before, after] = [edge, other].map((one) => {
    const [from, to] = curveEnds(oc, one);
    return vecSub(to, from);
  });
  return before && after && vecDot(before, after) > 0 ? other : null;
}

/** Finds the place of new edges on the faces beside them. */
function placeOnFaces(oc: Oc, shape: TopoDS_Shape, edges: readonly TopoDS_Edge[]): void {
  const fresh = numberedShapes(oc, edges);
  for (const face of facesOf(oc, shape)) {
    if (!edgesOf(oc, face).some((edge) => fresh.indexOf(edge) >= 0)) continue;
    const forward = oc.TopoDS.Face(face.Oriented("TopAbs_FORWARD"));
    for (const wire of explore(oc, forward, "TopAbs_WIRE")) {
      const fix = new oc.ShapeFix_Wire(oc.TopoDS.Wire(wire), forward, PRECISION);
      fix.FixReorder(false);
      fix.FixEdgeCurves();
    }
  }
}
