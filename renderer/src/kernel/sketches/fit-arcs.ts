import type { TopAbs_Orientation } from "replicad-opencascadejs";

import { vecCross, vecDot, vecNegate, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { ResolvedFace } from "#kernel/model/kernel-context.ts";

/** A copy of a planar face of a body, and what became of each edge around it. */
export interface FaceCopy {
  readonly face: TopoDS_Face;
  readonly edgeOf: (original: TopoDS_Edge) => TopoDS_Edge;
}

/**
 * The library sweeps a circle to a cylinder whose parameter runs as that of the circle, and leaves an edge between round
 * walls where the parameters don't suit each other. So this lets the arcs run as the walls of the body do.
 */
export function fitArcs(
  oc: Oc,
  base: ResolvedFace,
  copy: FaceCopy = { face: base.face, edgeOf: (edge) => edge },
  /** Whether the face is swept into its body. */
  isInwards = false,
): FaceCopy {
  const { topology, index, geom } = base;
  const fitted = (topology.faceEdges[index] ?? []).flatMap((number) => {
    const original = topology.edges[number];
    const wall = topology.faces[topology.edgeFaces[number]?.find((other) => other !== index) ?? -1];
    if (!original || !wall || !geom.normal) return [];
    const edge = copy.edgeOf(original);
    const replacement = fittedArc(oc, edge, wall, isInwards ? vecNegate(geom.normal) : geom.normal);
    return replacement ? [{ edge, replacement }] : [];
  });
  if (fitted.length === 0) return copy;

  const numbered = numberedShapes(
    oc,
    fitted.map(({ edge }) => edge),
  );
  const replacementOf = (edge: TopoDS_Shape) => fitted[numbered.indexOf(edge)]?.replacement;
  const builder = new oc.TopoDS_Builder();
  const face = copy.face.EmptyCopied();
  for (const wire of explore(oc, copy.face, "TopAbs_WIRE")) {
    const loop = wire.EmptyCopied();
    for (const edge of explore(oc, wire, "TopAbs_EDGE")) {
      const fit = replacementOf(edge);
      const way = fit?.isTurned ? edge.Reversed() : edge;
      builder.Add(loop, fit ? fit.arc.Oriented(way.Orientation()) : edge);
    }
    loop.Closed(true);
    builder.Add(face, loop);
  }
  return {
    face: oc.TopoDS.Face(face),
    edgeOf: (original) => replacementOf(copy.edgeOf(original))?.arc ?? copy.edgeOf(original),
  };
}

interface FittedArc {
  readonly arc: TopoDS_Edge;
  /** Whether it runs from the end of the original to its start. */
  readonly isTurned: boolean;
}

/** The same arc between the same vertices. */
function fittedArc(oc: Oc, edge: TopoDS_Edge, wall: TopoDS_Face, sweep: Vec3): FittedArc | undefined {
  const surface = new oc.BRepAdaptor_Surface(wall, false);
  const curve = new oc.BRepAdaptor_Curve(edge);
  if (surface.GetType() !== "GeomAbs_Cylinder" || curve.GetType() !== "GeomAbs_Circle") return undefined;
  const circle = curve.Circle();
  const position = surface.Cylinder().Position();
  const [x, y] = [toVec3(position.XDirection()), toVec3(position.YDirection())];
  // Whole cylinders must both be left-handed or both right-handed instead.
  const axis = curve.IsClosed() ? vecScale(sweep, position.Direct() ? -1 : 1) : vecCross(x, y);
  const isTurned = vecDot(toVec3(circle.Axis().Direction()), axis) < 0;

  const vertices = [...explore(oc, edge.Oriented("TopAbs_FORWARD"), "TopAbs_VERTEX")];
  const vertexAt = (end: TopAbs_Orientation): TopoDS_Vertex =>
    oc.TopoDS.Vertex(vertices.find((vertex) => vertex.Orientation() === end) ?? new oc.TopoDS_Vertex());
  const ends = [vertexAt("TopAbs_FORWARD"), vertexAt("TopAbs_REVERSED")] as const;
  const [start, end] = isTurned ? [ends[1], ends[0]] : ends;
  const axes = new oc.gp_Ax2(circle.Location(), new oc.gp_Dir(...axis), new oc.gp_Dir(...x));
  const arc = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, circle.Radius()), start, end).Edge();
  return { arc, isTurned };
}
