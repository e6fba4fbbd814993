/*
 * Recognises faces that are round pipes and describes them by a radius, a range along the pipe and
 * two functions: one for the place at a way along it, one for a core of another radius between two
 * ways. pipeOf has anyPipeOf measure cylinders and tori from points on their surfaces, with
 * B-spline surfaces passed on to freePipeOf, and then drops holes. All cores start from circles
 * that outlineAt draws at such places.
 */
import {
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape, TopoDS_Wire } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { loftThrough } from "../../loft/loft-through.ts";

/** A face that is a piece of a round pipe. */
export interface Pipe {
  readonly radius: number;
  /** In millimetres along it, what can be seen of it; from 0 to 1 all there is of one along a free curve. */
  readonly from: number;
  readonly to: number;
  /**
   * Tells how to read `from`, `to` and a way: as fractions of the whole length if true, as
   * millimetres if false.
   */
  readonly isFree: boolean;
  readonly placeAt: (way: number) => PipePlace;
  /** A pipe of another radius, from one place to another. */
  readonly coreOf: (radius: number, from: number, to: number) => TopoDS_Shape;
}

interface PipePlace {
  readonly centre: Vec3;
  readonly along: Vec3;
  /** From the centre to the pipe's seam. */
  readonly out: Vec3;
}

/** In millimetres. */
const SAME_PLACE = 1e-4;
/**
 * A little less than a full turn, so that rounding in the parameters doesn't rule out a closed
 * pipe.
 */
const WHOLE_TURN = 2 * Math.PI - 1e-6;
/**
 * Makes 32 equal steps: station 0 lies at 0, station 16 at 0.5 and station 32 at 1.
 */
const STATIONS = 33;

/** Null for faces of any other shape, and for holes. */
export function pipeOf(context: KernelContext, face: TopoDS_Face): Pipe | null {
  const { oc } = context;
  const pipe = anyPipeOf(context, face);
  if (!pipe) return null;
  const { point, normal } = faceMidNormal(oc, face);
  // The normal of a pipe's outside points away from the centre line, that of a hole towards it. On
  // a cylinder of radius 5 the product is 5 or -5, wherever along it the point lies.
  return vecDot(vecSub(point, pipe.placeAt((pipe.from + pipe.to) / 2).centre), normal) > 0 ? pipe : null;
}

function anyPipeOf(context: KernelContext, face: TopoDS_Face): Pipe | null {
  const { oc } = context;
  // True limits the parameters to the face's own bounds, which become the visible range. A face
  // that doesn't go all the way round fails the checks for a whole turn and ends as null.
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const at = (u: number, v: number): Vec3 => toVec3(surface.Value(u, v));
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [lastU, lastV] = [surface.LastUParameter(), surface.LastVParameter()];
  const type = surface.GetType();
  if (type === "GeomAbs_Cylinder" && lastU - u > WHOLE_TURN) {
    // Two points half a turn apart have their midpoint on the axis. A cylinder's second parameter
    // is a length, so centres one apart give an `along` of unit length.
    const centreAt = (way: number) => vecMidpoint(at(0, way), at(Math.PI, way));
    const along = vecSub(centreAt(1), centreAt(0));
    const placeAt = (way: number) => ({ centre: centreAt(way), along, out: vecSub(at(0, way), centreAt(way)) });
    return {
      radius: vecLength(placeAt(0).out),
      from: v,
      to: lastV,
      isFree: false,
      placeAt,
      coreOf: (radius, from, to) => prismOf(oc, discAt(oc, placeAt(from), radius), vecScale(along, to - from)),
    };
  }
  if (type === "GeomAbs_Torus" && lastV - v > WHOLE_TURN) {
    const centreAt = (angle: number) => vecMidpoint(at(angle, 0), at(angle, Math.PI));
    const middle = vecMidpoint(centreAt(0), centreAt(Math.PI));
    // Centres a quarter turn apart fix the axis so that positive angles run the way the first
    // parameter grows; `along` and the turn in coreOf rely on that sense.
    const axis = vecNormalize(vecCross(vecSub(centreAt(0), middle), vecSub(centreAt(Math.PI / 2), middle)));
    // The radius of the centre line turns angles into millimetres and back. With a bend of 20, a
    // quarter turn from 0 ends at about 31.4, and coreOf divides by 20 again to get 1.57.
    const bend = vecDistance(centreAt(0), middle);
    const placeAt = (way: number) => {
      const centre = centreAt(way / bend);
      const along = vecNormalize(vecCross(axis, vecSub(centre, middle)));
      return { centre, along, out: vecSub(at(way / bend, 0), centre) };
    };
    return {
      radius: vecLength(placeAt(0).out),
      from: u * bend,
      to: lastU * bend,
      isFree: false,
      placeAt,
      coreOf: (radius, from, to) => turnOf(oc, discAt(oc, placeAt(from), radius), middle, axis, (to - from) / bend),
    };
  }
  return type === "GeomAbs_BSplineSurface" ? freePipeOf(context, face) : null;
}

/** Null where it isn't round, or not as wide, everywhere. */
function freePipeOf(context: KernelContext, face: TopoDS_Face): Pipe | null {
  const { oc } = context;
  // False takes the bounds of the whole surface, so the ways from 0 to 1 span it even where the
  // face is trimmed shorter.
  const surface = new oc.BRepAdaptor_Surface(face, false);
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [width, height] = [surface.LastUParameter() - u, surface.LastVParameter() - v];
  const valueAt = (a: number, b: number): Vec3 => toVec3(surface.Value(u + a * width, v + b * height));
  // Either parameter may run round the pipe. If the ends of the first one meet, it does; otherwise
  // `at` swaps the two.
  const closesAlongU = vecDistance(valueAt(0, 0.5), valueAt(1, 0.5)) < SAME_PLACE;
  const at = (round: number, way: number) => (closesAlongU ? valueAt(round, way) : valueAt(way, round));
  const circleAt = (way: number) => circleThroughPoints(at(0, way), at(0.3, way), at(0.6, way));
  const ways = Array.from({ length: STATIONS }, (_, station) => station / (STATIONS - 1));
  const circles = ways.flatMap((way) => circleAt(way) ?? []);
  const [first, second] = circles;
  // Stations without a circle were dropped from the list, so a shorter one means the pipe isn't
  // round there. Past this line, circles and ways match by index, as the check below needs.
  if (!first || !second || circles.length < ways.length) return null;
  const { radius } = first;
  // Round 0 lies on its station's circle by construction and so compares its radius with the first
  // one. The other three lie between the points that made the circle and show whether the section
  // is round.
  const isEven = circles.every(({ center }, station) =>
    [0, 0.15, 0.45, 0.8].every(
      (round) => Math.abs(vecDistance(at(round, ways[station] ?? 0), center) - radius) < SAME_PLACE,
    ),
  );
  if (!isEven) return null;
  // A circle's axis may point against the way along the pipe; the step from the first centre to
  // the second settles the sign for all places.
  const side = Math.sign(vecDot(first.axis, vecSub(second.center, first.center)));
  const placeAt = (way: number): PipePlace => {
    const { center: centre, axis } = circleAt(way) ?? first;
    return { centre, along: vecScale(axis, side), out: vecSub(at(0, way), centre) };
  };
  const coreOf: Pipe["coreOf"] = (narrower, from, to) => {
    // Spreads all stations over the part asked for: from 0.25 to 0.75, the middle outline stands
    // at 0.5.
    const wires = ways.map((way) => outlineAt(oc, placeAt(from + way * (to - from)), narrower));
    return loftThrough(context, wires, { isMatched: true }).shape;
  };
  return { radius, from: 0, to: 1, isFree: true, placeAt, coreOf };
}

const discAt = (oc: Oc, place: PipePlace, radius: number): TopoDS_Face =>
  new oc.BRepBuilderAPI_MakeFace(outlineAt(oc, place, radius), true).Face();

/**
 * The circle starts in the direction of `out`, so outlines along a pipe all begin at its seam and
 * don't twist against each other in a loft. Lengths of `along` and `out` don't matter, as gp_Dir
 * normalises them, but neither may be zero.
 */
function outlineAt(oc: Oc, { centre, along, out }: PipePlace, radius: number): TopoDS_Wire {
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...centre), new oc.gp_Dir(...along), new oc.gp_Dir(...out));
  return new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, radius)).Edge()).Wire();
}
