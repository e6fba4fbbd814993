/*
 * Extends a body downwards from one of its flat faces, by fusing a prism onto it. It first checks
 * that the edges belong to that face, that the faces across them run along its normal, and that a
 * single wire holds them. That wire, without the face's others, then gives the base of the prism.
 */
import { vecScale } from "#foundation/basics/math/vec3.ts";
import { runsAlong } from "#kernel/direct/runs-along.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { squareFace } from "#kernel/operations/solids/square-face.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";

/**
 * The body with all space below a flat face filled, so that the face has no holes, and the faces beyond the edges reach
 * on down. Edges round an opening in the face get the space around it. Null unless the faces beyond go straight down.
 */
export function fillBelow(
  context: KernelContext,
  shape: TopoDS_Shape,
  index: number,
  edges: readonly number[],
  depth: number,
): TopoDS_Shape | null {
  const { oc, topologyOf, describeFace, diagonalOf } = context;
  const topology = topologyOf(shape);
  const face = topology.faces[index];
  const normal = face && describeFace(face).normal;
  if (!face || !normal) return null;
  const runsDown = (edge: number): boolean => {
    const side = topology.faces[faceBeyond(topology, edge, index)];
    return runsAlong(side && describeFace(side), normal);
  };
  // An empty list of edges passes this check, but then no wire is found below, which gives null as
  // well.
  if (!edges.every((edge) => topology.edgeFaces[edge]?.includes(index) && runsDown(edge))) return null;
  const [border, second] = [...explore(oc, face, "TopAbs_WIRE")].filter((wire) =>
    edgesOf(oc, wire).some((edge) => edges.includes(topology.edgeIndexOf(edge))),
  );
  // Edges spread over two wires, such as the outline and a hole, have no common base.
  if (!border || second) return null;

  const plane = new oc.BRepAdaptor_Surface(face, true).Plane();
  // The face is built from the one wire alone, so holes elsewhere in the original are covered.
  const inside = new oc.BRepBuilderAPI_MakeFace(plane, oc.TopoDS.Wire(border), true).Face();
  const isOutline = border.IsSame(oc.BRepTools.OuterWire(face));
  // For an opening the base is turned inside out: a square that grows with the body's diagonal and
  // the depth, with the opening left free in it.
  const base = isOutline ? inside : squareAround(oc, inside, 2 * (diagonalOf(shape) + depth));
  const { shape: filled, history } = booleanWithHistory(oc, "fuse", shape, prismOf(oc, base, vecScale(normal, -depth)));
  // Callers get just the shape, without a record of which face came from where.
  history.free();
  return filled;
}

function squareAround(oc: Oc, opening: TopoDS_Face, size: number): TopoDS_Face {
  const { point, normal } = faceMidNormal(oc, opening);
  const maker = new oc.BRepBuilderAPI_MakeFace(squareFace(oc, point, normal, size));
  // A wire that bounds a hole has to run against the outer one, hence the reversal.
  maker.Add(oc.TopoDS.Wire(oc.BRepTools.OuterWire(opening).Reversed()));
  return maker.Face();
}
