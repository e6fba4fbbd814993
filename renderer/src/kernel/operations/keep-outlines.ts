import type { Geom_Surface, TopoDS_Wire } from "replicad-opencascadejs";

import { isSameObject } from "#kernel/library/arena.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";

/** In a parameter of a surface. */
interface Span {
  readonly middle: number;
  readonly size: number;
}

interface Outline {
  readonly wire: TopoDS_Wire;
  readonly u: Span;
  readonly v: Span;
}

/** A face on a surface that repeats itself, such as a cylinder. */
interface RoundFace {
  readonly face: TopoDS_Face;
  readonly surface: Geom_Surface;
  /** After how much the surface repeats itself; 0 where it doesn't. */
  readonly periods: { readonly u: number; readonly v: number };
  /** Round the whole face; the others are holes in it. */
  readonly border: Outline;
  readonly holes: readonly Outline[];
}

/** More than rounding, and than the spans of splines are off. */
const SAME = 0.01;

/**
 * Runs what joins edges of a shape, and puts the outlines of its round faces back to where they were. The library turns
 * each of them until its middle lies in the first period of the surface: then a hole may lie outside its face, and the
 * edges no longer fit the shapes that share them.
 */
export function keepingOutlines(oc: Oc, maker: { Shape(): TopoDS_Shape }, join: () => void): void {
  const before = roundFaces(oc, maker.Shape());
  join();
  for (const round of roundFaces(oc, maker.Shape())) {
    const { face, surface, border, holes } = round;
    const earlier = before.find((other) => isSameObject(other.surface, surface) && isTurned(round, other.border));
    const moved = [border, ...holes].filter((outline) => turnTowards(oc, round, outline, earlier?.border ?? border));
    if (moved.length > 0) oc.BRepTools.UpdateFaceUVPoints(face);
  }
}

const roundFaces = (oc: Oc, shape: TopoDS_Shape): readonly RoundFace[] =>
  facesOf(oc, shape).flatMap((face) => {
    const surface = oc.BRep_Tool.Surface(face, new oc.TopLoc_Location());
    const periods = {
      u: surface.IsUPeriodic() ? surface.UPeriod() : 0,
      v: surface.IsVPeriodic() ? surface.VPeriod() : 0,
    };
    if (periods.u === 0 && periods.v === 0) return [];
    const [border, ...holes] = [...explore(oc, face, "TopAbs_WIRE")]
      .map((wire) => outlineOf(oc, face, oc.TopoDS.Wire(wire)))
      .toSorted((a, b) => b.u.size * b.v.size - a.u.size * a.v.size);
    return border ? { face, surface, periods, border, holes } : [];
  });

const span = (from: number, to: number): Span => ({ middle: (from + to) / 2, size: to - from });

function outlineOf(oc: Oc, face: TopoDS_Face, wire: TopoDS_Wire): Outline {
  const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(face, wire, 0, 0, 0, 0);
  return { wire, u: span(UMin, UMax), v: span(VMin, VMax) };
}

/** The whole periods in a distance. */
const turnsIn = (distance: number, period: number): number =>
  period === 0 ? 0 : period * Math.round(distance / period);

/** Whether the border of the face is the other one, be it some turns away. */
const isTurned = ({ border, periods }: RoundFace, other: Outline): boolean =>
  (["u", "v"] as const).every((axis) => {
    const distance = other[axis].middle - border[axis].middle;
    const isAlike = Math.abs(other[axis].size - border[axis].size) < SAME;
    return isAlike && Math.abs(distance - turnsIn(distance, periods[axis])) < SAME;
  });

/** Moves an outline of the face by whole turns until it is next to the place, and answers whether it wasn't. */
function turnTowards(oc: Oc, { face, periods }: RoundFace, { wire, u, v }: Outline, place: Outline): boolean {
  const way = [turnsIn(place.u.middle - u.middle, periods.u), turnsIn(place.v.middle - v.middle, periods.v)] as const;
  if (way.every((distance) => distance === 0)) return false;
  for (const edge of explore(oc, wire, "TopAbs_EDGE")) {
    new oc.BRepAdaptor_Curve2d(oc.TopoDS.Edge(edge), face).Curve().Translate(new oc.gp_Vec2d(...way));
  }
  return true;
}
