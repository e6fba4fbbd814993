import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";

/** Short ways to solids for tests; sizes and places in millimetres. */
export const solidMaker = (oc: Oc) => ({
  box: ([x, y, z]: Vec3, corner: Vec3 = [0, 0, 0]): TopoDS_Shape =>
    new oc.BRepPrimAPI_MakeBox(new oc.gp_Pnt(...corner), x, y, z).Shape(),

  /** Starts at the centre of its foot. */
  cylinder: (radius: number, height: number, foot: Vec3 = [0, 0, 0], axis: Vec3 = [0, 0, 1]): TopoDS_Shape =>
    new oc.BRepPrimAPI_MakeCylinder(
      new oc.gp_Ax2(new oc.gp_Pnt(...foot), new oc.gp_Dir(...axis)),
      radius,
      height,
    ).Shape(),

  /** An upright prism on an ellipse, with the centre of its foot in the origin; half its width and half its depth. */
  ellipse(x: number, y: number, height: number): TopoDS_Shape {
    const axes = new oc.gp_Ax2(new oc.gp_Pnt(0, 0, 0), new oc.gp_Dir(0, 0, 1));
    const outline = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Elips(axes, x, y)).Edge();
    const foot = new oc.BRepBuilderAPI_MakeFace(new oc.BRepBuilderAPI_MakeWire(outline).Wire(), true).Face();
    return prismOf(oc, foot, [0, 0, height]);
  },

  ball: (radius: number, centre: Vec3 = [0, 0, 0]): TopoDS_Shape =>
    new oc.BRepPrimAPI_MakeSphere(new oc.gp_Pnt(...centre), radius).Shape(),

  cut: (body: TopoDS_Shape, ...tools: readonly TopoDS_Shape[]): TopoDS_Shape =>
    booleanWithHistory(oc, "cut", body, compoundOf(oc, tools)).shape,

  fuse: (body: TopoDS_Shape, ...others: readonly TopoDS_Shape[]): TopoDS_Shape =>
    booleanWithHistory(oc, "fuse", body, compoundOf(oc, others)).shape,

  /** The same solid elsewhere, which shares everything but the place; a column-major matrix of 16 numbers. */
  placed(shape: TopoDS_Shape, placement: readonly number[]): TopoDS_Shape {
    const [xx = 1, yx = 0, zx = 0, , xy = 0, yy = 1, zy = 0, , xz = 0, yz = 0, zz = 1, , x = 0, y = 0, z = 0] =
      placement;
    const transform = new oc.gp_Trsf();
    transform.SetValues(xx, xy, xz, x, yx, yy, yz, y, zx, zy, zz, z);
    return shape.Moved(new oc.TopLoc_Location(transform), false);
  },

  /** Mirrored at the plane with that x. */
  mirrored(shape: TopoDS_Shape, x: number): TopoDS_Shape {
    const transform = new oc.gp_Trsf();
    transform.SetMirror(new oc.gp_Ax2(new oc.gp_Pnt(x, 0, 0), new oc.gp_Dir(1, 0, 0)));
    return new oc.BRepBuilderAPI_Transform(shape, transform, true, false).Shape();
  },

  /** A prism on a polygon in the plane z = 0. */
  prism(corners: readonly (readonly [x: number, y: number])[], height: number): TopoDS_Shape {
    const points = corners.map(([x, y]) => new oc.gp_Pnt(x, y, 0));
    const wire = new oc.BRepBuilderAPI_MakeWire();
    for (const [index, point] of points.entries()) {
      wire.Add(new oc.BRepBuilderAPI_MakeEdge(point, points[(index + 1) % points.length] ?? point).Edge());
    }
    const face = new oc.BRepBuilderAPI_MakeFace(wire.Wire(), true).Face();
    return new oc.BRepPrimAPI_MakePrism(face, new oc.gp_Vec(0, 0, height), false, true).Shape();
  },
});
