import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { coverEnds, withReplacements } from "./join-corners.ts";

/** In millimetres. */
const HARMLESS = 0.05;

/**
 * The result without corners that reach much further than the ends of their edges, as the library may leave them where a
 * fillet passes a point in which two faces touch, or runs into another one: later cuts take no notice of what lies in
 * there, or fail. Some of these edges run the other way round, from their end to their start.
 */
export function narrowCorners(oc: Oc, result: OperationResult): OperationResult {
  const widest = widestCorner(oc, result.shape);
  if (widest <= HARMLESS) return result;
  const turned = edgesOf(oc, result.shape).flatMap((edge) => {
    const corners = cornersOf(oc, edge);
    return corners && isTurned(oc, edge, corners) ? [{ edge, corners }] : [];
  });
  const wide = numberedShapes(oc, [
    ...turned.flatMap(({ corners }) => corners),
    ...[...explore(oc, result.shape, "TopAbs_VERTEX")].filter((corner) => widestCorner(oc, corner) > HARMLESS),
  ]);
  const narrow = wide.items.map((corner) =>
    new oc.BRepBuilderAPI_MakeVertex(oc.BRep_Tool.Pnt(oc.TopoDS.Vertex(corner))).Vertex(),
  );
  const builder = new oc.TopoDS_Builder();
  const edges = turned.map(({ edge, corners: [start, end] }) => {
    const other = edge.Oriented("TopAbs_FORWARD").EmptyCopied();
    for (const [corner, orientation] of [
      [end, "TopAbs_FORWARD"],
      [start, "TopAbs_REVERSED"],
    ] as const) {
      const own = narrow[wide.indexOf(corner)];
      if (own) builder.Add(other, own.Oriented(orientation));
    }
    return [other.Reversed(), edge] as const;
  });
  const corners = narrow.flatMap((corner, index) => {
    const former = wide.items[index];
    return former ? [[corner, former] as const] : [];
  });
  const mended = withReplacements(oc, result, [...corners, ...edges]);
  coverEnds(oc, mended.shape, narrow);
  return widestCorner(oc, mended.shape) < widest / 2 && isValidShape(oc, mended.shape) ? mended : result;
}

const widestCorner = (oc: Oc, shape: TopoDS_Shape): number => oc.BRep_Tool.MaxTolerance(shape, "TopAbs_VERTEX");

type Corners = readonly [start: TopoDS_Shape, end: TopoDS_Shape];

function cornersOf(oc: Oc, edge: TopoDS_Edge): Corners | null {
  const corners = [...explore(oc, edge.Oriented("TopAbs_FORWARD"), "TopAbs_VERTEX")];
  const start = corners.find((corner) => corner.Orientation() === "TopAbs_FORWARD");
  const end = corners.find((corner) => corner.Orientation() === "TopAbs_REVERSED");
  return start && end ? [start, end] : null;
}

function isTurned(oc: Oc, edge: TopoDS_Edge, corners: Corners): boolean {
  if (oc.BRep_Tool.Degenerated(edge)) return false;
  const curve = new oc.BRepAdaptor_Curve(edge);
  const first = toVec3(curve.Value(curve.FirstParameter()));
  const [start = 0, end = 0] = corners.map((corner) =>
    vecDistance(first, toVec3(oc.BRep_Tool.Pnt(oc.TopoDS.Vertex(corner)))),
  );
  return start > end + HARMLESS;
}
