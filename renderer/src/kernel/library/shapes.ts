import type { NCollection_List_TopoDS_Shape, TopAbs_ShapeEnum, TopoDS_Solid } from "replicad-opencascadejs";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { DistinctShapes } from "./distinct-shapes.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape, TopoDS_Vertex } from "./oc.ts";

/** Visits the sub-shapes of one kind, those inside several others once for each; none inside the kind to avoid. */
export function* explore(
  oc: Oc,
  shape: TopoDS_Shape,
  kind: TopAbs_ShapeEnum,
  avoid: TopAbs_ShapeEnum = "TopAbs_SHAPE",
): Generator<TopoDS_Shape> {
  const explorer = new oc.TopExp_Explorer(shape, kind, avoid);
  for (; explorer.More(); explorer.Next()) yield explorer.Current();
}

function distinct(oc: Oc, shape: TopoDS_Shape, kind: TopAbs_ShapeEnum): readonly TopoDS_Shape[] {
  const found = new DistinctShapes<TopoDS_Shape>(oc);
  for (const part of explore(oc, shape, kind)) found.add(part, () => part);
  return found.items;
}

/** The distinct faces, in the order of the shape's topology index. */
export const facesOf = (oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Face[] =>
  distinct(oc, shape, "TopAbs_FACE").map((face) => oc.TopoDS.Face(face));

/** The distinct edges, in the order of the shape's topology index. */
export const edgesOf = (oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Edge[] =>
  distinct(oc, shape, "TopAbs_EDGE").map((edge) => oc.TopoDS.Edge(edge));

export const solidsOf = (oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Solid[] =>
  distinct(oc, shape, "TopAbs_SOLID").map((solid) => oc.TopoDS.Solid(solid));

export const hasFaces = (oc: Oc, shape: TopoDS_Shape): boolean => contains(oc, shape, "TopAbs_FACE");

/** Whether the shape has a sub-shape of the kind outside those of the kind to avoid. */
export const contains = (
  oc: Oc,
  shape: TopoDS_Shape,
  kind: TopAbs_ShapeEnum,
  avoid: TopAbs_ShapeEnum = "TopAbs_SHAPE",
): boolean => new oc.TopExp_Explorer(shape, kind, avoid).More();

export function listOfShapes(oc: Oc, shapes: readonly TopoDS_Shape[]): NCollection_List_TopoDS_Shape {
  const list = new oc.NCollection_List_TopoDS_Shape();
  for (const shape of shapes) list.Append(shape);
  return list;
}

/** Empties a list that the library handed out, which is always a copy. */
export function drainList(list: NCollection_List_TopoDS_Shape): TopoDS_Shape[] {
  const shapes: TopoDS_Shape[] = [];
  for (; !list.IsEmpty(); list.RemoveFirst()) shapes.push(list.First());
  return shapes;
}

/**
 * The result of an operation, which must be a shell, a solid or a compound. The library wraps even one solid in a
 * compound, and some of its operations then answer with a shell; so a single solid is unwrapped.
 */
export function require3dShape(oc: Oc, shape: TopoDS_Shape, label: string): TopoDS_Shape {
  const type = shape.IsNull() ? null : shape.ShapeType();
  if (type === "TopAbs_SHELL" || type === "TopAbs_SOLID") return shape;
  if (type === "TopAbs_COMPSOLID" || type === "TopAbs_COMPOUND") return onlySolid(oc, shape) ?? shape;
  throw new Error(`${label} did not produce a 3D shape`);
}

/** Null unless the compound holds one solid and no face beside it. */
function onlySolid(oc: Oc, compound: TopoDS_Shape): TopoDS_Shape | null {
  const [solid, second] = solidsOf(oc, compound);
  return solid && !second && !contains(oc, compound, "TopAbs_FACE", "TopAbs_SOLID") ? solid : null;
}

/** The vertices of an edge, first the one at which its curve starts. */
export function edgeVertices(oc: Oc, edge: TopoDS_Edge): readonly [TopoDS_Vertex, TopoDS_Vertex] {
  const vertices = [...explore(oc, edge.Oriented("TopAbs_FORWARD"), "TopAbs_VERTEX")];
  const start = vertices.find((vertex) => vertex.Orientation() === "TopAbs_FORWARD");
  const end = vertices.find((vertex) => vertex.Orientation() === "TopAbs_REVERSED");
  if (!start || !end) throw new Error("edge without vertices");
  return [oc.TopoDS.Vertex(start), oc.TopoDS.Vertex(end)];
}

export const straightEdge = (oc: Oc, start: Vec3, end: Vec3): TopoDS_Edge =>
  new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Pnt(...start), new oc.gp_Pnt(...end)).Edge();

export function arcThrough(oc: Oc, start: Vec3, middle: Vec3, end: Vec3): TopoDS_Edge {
  const point = (place: Vec3) => new oc.gp_Pnt(...place);
  const arc = new oc.GC_MakeArcOfCircle(point(start), point(middle), point(end)).Value();
  return new oc.BRepBuilderAPI_MakeEdge(arc).Edge();
}

/** With faces and edges of its own, though the curves of these edges in the faces stay shared. */
export const copyOf = (oc: Oc, shape: TopoDS_Shape): TopoDS_Shape =>
  new oc.BRepBuilderAPI_Transform(shape, new oc.gp_Trsf(), true, false).Shape();

/** The shapes side by side as one; operations expect that they don't touch each other. */
export function compoundOf(oc: Oc, shapes: readonly TopoDS_Shape[]): TopoDS_Shape {
  const compound = new oc.TopoDS_Compound();
  const builder = new oc.TopoDS_Builder();
  builder.MakeCompound(compound);
  for (const shape of shapes) builder.Add(compound, shape);
  return compound;
}
