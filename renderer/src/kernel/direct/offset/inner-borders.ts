/*
 * Finds the holes and raised outlines inside a flat face whose walls all stand square to it, so
 * that the face can be offset as if they weren't there. The inner wires that pass this test feed
 * all three results: a copy of the face without them, the edges to leave out when gathering
 * neighbours, and prisms over their outlines. `offsetBetweenNeighbours` moves the filled face,
 * then cuts these prisms out of the space it gained.
 */
import { vecDistance, vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { BodyEdit } from "../body-edit.ts";

/**
 * Limit on the dot product of two face normals, which is 0 at a right angle.
 */
const SQUARE = 1e-6;

/** What stands on a flat face or is cut into it square to it, such as raised letters. */
export interface InnerBorders {
  /** The face as if nothing were there. */
  readonly filled: TopoDS_Face;
  /**
   * Indices into the body's edges, from the accepted wires only.
   */
  readonly edges: ReadonlySet<number>;
  /** The space above or below the places that it takes up, with the names of its sides. */
  readonly spaces: (distance: number) => readonly NamedShape[];
}

/** Null where there is none. */
export function innerBordersOf(edit: BodyEdit, index: number): InnerBorders | null {
  const { context, topology } = edit;
  const { oc } = context;
  const { face, geom } = edit.faceAt(index);
  const { normal } = geom;
  if (!normal) return null;
  // An edge without a neighbour, midpoint or normal counts as not square, and one such edge rules
  // out its whole wire.
  const isSquare = (edge: number): boolean => {
    const side = topology.faces[faceBeyond(topology, edge, index)];
    const at = topology.edgeGeoms[edge]?.midpoint;
    const across = side && at && faceNormalAt(oc, side, at);
    return !!across && Math.abs(vecDot(across, normal)) < SQUARE;
  };
  const outline = oc.BRepTools.OuterWire(face);
  const edgesAround = (wire: TopoDS_Shape) => edgesOf(oc, wire).map(topology.edgeIndexOf);
  const wires = [...explore(oc, face, "TopAbs_WIRE")].filter(
    (wire) => !wire.IsSame(outline) && edgesAround(wire).every(isSquare),
  );
  if (wires.length === 0) return null;

  const plane = new oc.BRepAdaptor_Surface(face, true).Plane();
  // The last argument makes the face the bounded region inside the wire, although the wire borders
  // a hole in the original face.
  const within = (wire: TopoDS_Shape) => new oc.BRepBuilderAPI_MakeFace(plane, oc.TopoDS.Wire(wire), true).Face();
  const builder = new oc.TopoDS_Builder();
  // Wires are read from and added to a forward face, so that their directions agree; the original
  // orientation returns at the end.
  const filled = face.Oriented("TopAbs_FORWARD").EmptyCopied();
  for (const wire of explore(oc, face.Oriented("TopAbs_FORWARD"), "TopAbs_WIRE")) {
    if (!wires.some((inner) => inner.IsSame(wire))) builder.Add(filled, wire);
  }
  const spaceOver = (wire: TopoDS_Shape, distance: number): NamedShape => {
    const edges = edgesAround(wire);
    const way = vecScale(normal, distance);
    return keyNewShapeBy(context, prismOf(oc, within(wire), way), ({ centroid }) => {
      // Half the way back from a side's middle lies the base plane: at distance 4, a centroid at
      // height 2 comes down to 0, near the edge that the side rose from.
      const foot = vecSub(centroid, vecScale(way, 0.5));
      const gaps = edges.map((edge) => vecDistance(topology.edgeGeoms[edge]?.midpoint ?? centroid, foot));
      const nearest = edges[gaps.indexOf(Math.min(...gaps))] ?? -1;
      return edit.keyAt(faceBeyond(topology, nearest, index));
    });
  };
  return {
    filled: oc.TopoDS.Face(filled.Oriented(face.Orientation())),
    edges: new Set(wires.flatMap(edgesAround)),
    spaces: (distance) => wires.map((wire) => spaceOver(wire, distance)),
  };
}
