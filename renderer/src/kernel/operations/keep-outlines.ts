import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape, TopoDS_Wire } from "#kernel/library/oc.ts";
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
  /** Where its middle lies in space, by which it is known again. */
  readonly place: string;
}

/** A face on a surface that repeats itself, such as a cylinder. */
interface RoundFace {
  readonly face: TopoDS_Face;
  /** After how much the surface repeats itself; 0 where it doesn't. */
  readonly periods: { readonly u: number; readonly v: number };
  /** Round the whole face; the others are holes in it. */
  readonly border: Outline;
  readonly holes: readonly Outline[];
}

/**
 * Runs what joins edges of a shape, and puts the outlines of its round faces back to where they were. The library turns
 * each of them until its middle lies in the first period of the surface: then a hole may lie outside its face, and the
 * edges no longer fit the shapes that share them.
 */
export function keepingOutlines(oc: Oc, maker: { Shape(): TopoDS_Shape }, join: () => void): void {
  const before = new Map(roundFaces(oc, maker.Shape()).map((round) => [round.border.place, round]));
  join();
  for (const round of roundFaces(oc, maker.Shape())) {
    const { face, border, holes } = round;
    const known = before.get(border.place);
    // A face may go more than once round its cylinder: then only where a hole was tells in which turn it lies.
    const placeOf = ({ place }: Outline): Outline =>
      known?.holes.find((hole) => hole.place === place) ?? known?.border ?? inFirstTurn(round);
    const moved = [border, ...holes].filter((outline) => turnTowards(oc, round, outline, placeOf(outline)));
    if (moved.length > 0) oc.BRepTools.UpdateFaceUVPoints(face);
  }
}

const roundFaces = (oc: Oc, shape: TopoDS_Shape): readonly RoundFace[] =>
  facesOf(oc, shape).flatMap((face) => {
    const surface = oc.BRep_Tool.Surface(face);
    const periods = {
      u: surface.IsUPeriodic() ? surface.UPeriod() : 0,
      v: surface.IsVPeriodic() ? surface.VPeriod() : 0,
    };
    if (periods.u === 0 && periods.v === 0) return [];
    const [border, ...holes] = [...explore(oc, face, "TopAbs_WIRE")]
      .map((wire) => outlineOf(oc, face, oc.TopoDS.Wire(wire)))
      .toSorted((a, b) => b.u.size * b.v.size - a.u.size * a.v.size);
    return border ? { face, periods, border, holes } : [];
  });

/** Where the border of a face that was joined anew belongs: in a later turn of its surface, cuts overlook some of it. */
const inFirstTurn = ({ border, periods }: RoundFace): Outline => ({
  ...border,
  u: { ...border.u, middle: withinPeriod(border.u.middle, periods.u) },
  v: { ...border.v, middle: withinPeriod(border.v.middle, periods.v) },
});

const withinPeriod = (value: number, period: number): number =>
  period === 0 ? value : value - period * Math.floor(value / period);

/** To micrometres, but from a quarter on: at a half, where typed sizes often lie, noise would decide. */
const rounded = (value: number): number => Math.round(1000 * value + 0.25);

const span = (from: number, to: number): Span => ({ middle: (from + to) / 2, size: to - from });

function outlineOf(oc: Oc, face: TopoDS_Face, wire: TopoDS_Wire): Outline {
  const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(face, wire, 0, 0, 0, 0);
  const [u, v] = [span(UMin, UMax), span(VMin, VMax)];
  const middle = toVec3(oc.BRep_Tool.Surface(face).Value(u.middle, v.middle));
  return { wire, u, v, place: middle.map(rounded).join(" ") };
}

/** The whole periods in a distance. */
const turnsIn = (distance: number, period: number): number =>
  period === 0 ? 0 : period * Math.round(distance / period);

/** Moves an outline of the face by whole turns until it is next to the place, and answers whether it wasn't. */
function turnTowards(oc: Oc, { face, periods }: RoundFace, { wire, u, v }: Outline, place: Outline): boolean {
  const way = [turnsIn(place.u.middle - u.middle, periods.u), turnsIn(place.v.middle - v.middle, periods.v)] as const;
  if (way.every((distance) => distance === 0)) return false;
  for (const edge of explore(oc, wire, "TopAbs_EDGE")) {
    new oc.BRepAdaptor_Curve2d(oc.TopoDS.Edge(edge), face).Curve().Translate(new oc.gp_Vec2d(...way));
  }
  return true;
}
