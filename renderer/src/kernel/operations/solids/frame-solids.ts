import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { framePoint, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

import { polygonFace, prismOf, turnOf } from "./prisms-and-turns.ts";

/** Plain solids, drawn in the coordinates of a frame. */
export interface FrameSolids {
  /** A polygon in (u, v), between two heights. */
  readonly prism: (polygon: readonly Vec2[], from: number, to: number) => TopoDS_Shape;
  /** A polygon in (u, n), between two places on v. */
  readonly prismAcross: (polygon: readonly Vec2[], from: number, to: number) => TopoDS_Shape;
  /** A polygon of radii and heights, turned about n. */
  readonly turned: (polygon: readonly Vec2[]) => TopoDS_Shape;
  /** Along n, through a point in (u, v). */
  readonly cylinder: (radius: number, from: number, to: number, through?: Vec2) => TopoDS_Shape;
  /** Along v, through a point in (u, n). */
  readonly cylinderAcross: (radius: number, from: number, to: number, through: Vec2) => TopoDS_Shape;
}

export function frameSolids(oc: Oc, frame: MakerFrame): FrameSolids {
  const { origin, u, v, n } = frame;
  const upright = (polygon: readonly Vec2[], at: number): TopoDS_Shape =>
    polygonFace(
      oc,
      distinctCorners(polygon).map(([a, height]) => framePoint(frame, a, at, height)),
    );
  const cylinder = (radius: number, foot: Vec3, axis: Vec3, length: number, seam: Vec3): TopoDS_Shape => {
    const axes = new oc.gp_Ax2(new oc.gp_Pnt(...foot), new oc.gp_Dir(...axis), new oc.gp_Dir(...seam));
    return new oc.BRepPrimAPI_MakeCylinder(axes, radius, length).Shape();
  };
  return {
    prism(polygon, from, to) {
      const corners = polygon.map(([a, b]) => framePoint(frame, a, b, from));
      return prismOf(oc, polygonFace(oc, corners), vecScale(n, to - from));
    },
    prismAcross: (polygon, from, to) => prismOf(oc, upright(polygon, from), vecScale(v, to - from)),
    turned: (polygon) => turnOf(oc, upright(polygon, 0), origin, n),
    cylinder: (radius, from, to, [a, b] = [0, 0]) => cylinder(radius, framePoint(frame, a, b, from), n, to - from, u),
    cylinderAcross: (radius, from, to, [a, height]) =>
      cylinder(radius, framePoint(frame, a, from, height), v, to - from, vecScale(n, -1)),
  };
}

/** Where sizes meet their limits, a side of a section may shrink to nothing. */
const distinctCorners = (polygon: readonly Vec2[]): readonly Vec2[] =>
  polygon.filter((corner, index) => dist2(corner, polygon.at(index - 1) ?? corner) > 1e-6);

/** The rectangle between two opposite corners. */
export const rectangleBetween = ([x0, y0]: Vec2, [x1, y1]: Vec2): readonly Vec2[] => [
  [x0, y0],
  [x1, y0],
  [x1, y1],
  [x0, y1],
];
