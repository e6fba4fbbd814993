import type { Geom_Surface } from "replicad-opencascadejs";

import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** The edges that take the place of others, by the number of those: in their order and direction. */
export type ReplacedEdges = ReadonlyMap<number, readonly TopoDS_Edge[]>;

/** The face with other edges, on the same surface or on one that takes its place. */
export function faceWithEdges(
  oc: Oc,
  { edgeIndexOf }: Pick<TopologyIndex, "edgeIndexOf">,
  face: TopoDS_Face,
  replaced: ReplacedEdges,
  surface?: Geom_Surface,
): TopoDS_Face {
  const builder = new oc.TopoDS_Builder();
  const forward = face.Oriented("TopAbs_FORWARD");
  const bare = (surface ? new oc.BRepBuilderAPI_MakeFace(surface, 1e-7).Face() : forward).EmptyCopied();
  for (const wire of explore(oc, forward, "TopAbs_WIRE")) {
    const border = wire.EmptyCopied().Oriented("TopAbs_FORWARD");
    for (const edge of explore(oc, wire.Oriented("TopAbs_FORWARD"), "TopAbs_EDGE")) {
      const pieces = replaced.get(edgeIndexOf(edge)) ?? [oc.TopoDS.Edge(edge.Oriented("TopAbs_FORWARD"))];
      const isReversed = edge.Orientation() === "TopAbs_REVERSED";
      for (const piece of isReversed ? pieces.toReversed() : pieces) {
        builder.Add(border, isReversed ? piece.Reversed() : piece);
      }
    }
    border.Closed(true);
    builder.Add(bare, border.Oriented(wire.Orientation()));
  }
  const fix = new oc.ShapeFix_Face(oc.TopoDS.Face(bare));
  fix.Perform(new oc.Message_ProgressRange());
  return oc.TopoDS.Face(fix.Face().Oriented(face.Orientation()));
}
