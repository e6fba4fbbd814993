/*
 * Builds the wedge that turns a rounded or bevelled edge back into a sharp one. The cross-section
 * is drawn square to the line at the start of the range: across from one side to the other, out to
 * the corner and back. It is then swept along the line to the end of the range. Whether the solid
 * is joined or cut is up to the caller.
 */
import { vecAdd, vecDot, vecLength, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { meetingPoint } from "#foundation/geometry/meeting-point.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { arcThrough, straightEdge } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { positionAlong } from "../axis-line.ts";

/** A plane beside a fillet or chamfer, with a point of the edge between them. */
export interface CornerSide {
  readonly point: Vec3;
  readonly normal: Vec3;
}

type Sides = readonly [CornerSide, CornerSide];

const plane = ({ point, normal }: CornerSide) => ({ normal, offset: vecDot(normal, point) });

/** Where the planes meet, at a position along the line. */
export function cornerPoint(line: AxisLine, [first, second]: Sides, position: number): Vec3 {
  const section = { normal: line.dir, offset: vecDot(line.dir, line.point) + position };
  const corner = meetingPoint(plane(first), plane(second), section);
  if (!corner) throw new Error("the faces beside it run side by side and make no corner");
  return corner;
}

/** The solid between the sharp corner and a chamfer, or with a radius a fillet about the line. */
export function cornerPatchPrism(
  { oc, fail, volumeOf }: KernelContext,
  line: AxisLine,
  [from, to]: readonly [number, number],
  sides: Sides,
  radius: number | null,
): TopoDS_Shape {
  // Slides a point along the line into the plane of the section, since the closed outline has to
  // be flat to become a face.
  const atStart = (point: Vec3) => vecAdd(point, vecScale(line.dir, from - positionAlong(line, point)));
  const corner = cornerPoint(line, sides, from);
  const [a, b, centre] = [atStart(sides[0].point), atStart(sides[1].point), atStart(line.point)];
  const arc = (size: number) => {
    const outward = vecSub(corner, centre);
    // A corner within the radius leaves no wedge outside the arc. A square corner rounded with
    // radius 2 is about 2.83 from the centre and passes; flat sides that meet at the axis give 0
    // and throw.
    if (vecLength(outward) <= size) throw new Error("the faces beside it make no corner outside it");
    const middle = vecAdd(centre, vecScale(vecNormalize(outward), size));
    return arcThrough(oc, a, middle, b);
  };
  const wire = new oc.BRepBuilderAPI_MakeWire();
  wire.Add(radius === null ? straightEdge(oc, a, b) : arc(radius));
  wire.Add(straightEdge(oc, b, corner));
  wire.Add(straightEdge(oc, corner, a));
  const prism = prismOf(oc, new oc.BRepBuilderAPI_MakeFace(wire.Wire(), true).Face(), vecScale(line.dir, to - from));
  return volumeOf(prism) > 0 ? prism : fail("Delete Face failed: the corner patch is degenerate");
}
