/*
 * Holds a curve as plain numbers and turns it to and from the library's form. splineOfEdge copies
 * lines and splines without weights exactly, and sends other curves through splineThrough, which
 * builds poles from their derivatives. curveOfSpline goes the other way, with knotsOf and
 * multiplicitiesOf filling the library's arrays.
 */
import type { Geom_BSplineCurve } from "replicad-opencascadejs";

import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";

/** A B-spline curve without weights. */
export interface Spline {
  readonly degree: number;
  readonly poles: readonly Vec3[];
  readonly knots: readonly number[];
  /**
   * One for each knot. Their sum is the number of poles plus the degree plus one; for a line, 2 +
   * 2 = 2 + 1 + 1.
   */
  readonly multiplicities: readonly number[];
}

export type Derivatives = (parameter: number) => readonly [point: Vec3, speed: Vec3, acceleration: Vec3];

/** With spans of this angle a spline strays from a circle by less than a ten-millionth of the radius. */
export const ARC_SPAN = Math.PI / 8;

/** The quintic spline that agrees with a curve up to the second derivative at evenly spaced parameters. */
export function splineThrough(curve: Derivatives, first: number, last: number, spans: number): Spline {
  const step = (last - first) / spans;
  const knots = Array.from({ length: spans + 1 }, (_, index) => first + index * step);
  const poles = knots.flatMap((knot, index) => {
    const [point, speed, acceleration] = curve(knot);
    // A pole next to a knot depends on the three-fold knot itself and two neighbours at the
    // offsets a and b. Dividing by 5 and by 20, which is 5 · 4, makes the quintic take on the
    // given speed and acceleration there.
    const pole = (a: number, b: number) =>
      vecAdd(point, vecAdd(vecScale(speed, (a + b) / 5), vecScale(acceleration, (a * b) / 20)));
    // The ends have no neighbour on one side, so that offset is 0 and the first and last poles
    // fall on the curve's end points.
    const [back, on] = [index > 0 ? -step : 0, index < spans ? step : 0];
    return [pole(back, back), pole(back, on), pole(on, on)];
  });
  // Three poles for each knot need these counts: with 2 spans there are 9 poles, and 6 + 3 + 6 = 9
  // + 5 + 1.
  return { degree: 5, poles, knots, multiplicities: knots.map((_, index) => (index % spans === 0 ? 6 : 3)) };
}

/** For curves that are neither arcs nor plain splines. */
const FREE_SPANS = 64;

/** The curve of the edge, with the same parameters. */
export function splineOfEdge(oc: Oc, edge: TopoDS_Edge): Spline {
  const curve = new oc.BRepAdaptor_Curve(edge);
  const [first, last, type] = [curve.FirstParameter(), curve.LastParameter(), curve.GetType()];
  if (type === "GeomAbs_Line") {
    const knots = [first, last];
    return { degree: 1, poles: knots.map((knot) => toVec3(curve.Value(knot))), knots, multiplicities: [2, 2] };
  }
  if (type === "GeomAbs_BSplineCurve" && !curve.IsRational()) {
    const spline = new oc.Geom_BSplineCurve(curve.BSpline());
    // Segment changes the spline in place; without it the poles could reach past the ends of the
    // edge.
    spline.Segment(first, last);
    return {
      degree: spline.Degree(),
      poles: Array.from({ length: spline.NbPoles() }, (_, index) => toVec3(spline.Pole(index + 1))),
      knots: Array.from({ length: spline.NbKnots() }, (_, index) => spline.Knot(index + 1)),
      multiplicities: Array.from({ length: spline.NbKnots() }, (_, index) => spline.Multiplicity(index + 1)),
    };
  }
  // Each call of D2 writes over these three, so the numbers are taken out before the next.
  const [point, speed, acceleration] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
  const derivatives: Derivatives = (parameter) => {
    curve.D2(parameter, point, speed, acceleration);
    return [toVec3(point), toVec3(speed), toVec3(acceleration)];
  };
  const isArc = type === "GeomAbs_Circle" || type === "GeomAbs_Ellipse";
  // Rounding up keeps spans within ARC_SPAN: a full circle gets 16, and an arc of 100° gets 5
  // rather than 4.44.
  return splineThrough(derivatives, first, last, isArc ? Math.ceil((last - first) / ARC_SPAN) : FREE_SPANS);
}

export function curveOfSpline(oc: Oc, spline: Spline): Geom_BSplineCurve {
  const points = spline.poles.map((pole) => new oc.gp_Pnt(...pole));
  const poles = filled(new oc.NCollection_Array1_gp_Pnt(1, points.length), points);
  return new oc.Geom_BSplineCurve(poles, knotsOf(oc, spline), multiplicitiesOf(oc, spline), spline.degree, false);
}

export const knotsOf = (oc: Oc, { knots }: Spline) => filled(new oc.NCollection_Array1_double(1, knots.length), knots);

export const multiplicitiesOf = (oc: Oc, { multiplicities }: Spline) =>
  filled(new oc.NCollection_Array1_int(1, multiplicities.length), multiplicities);

function filled<Value, List extends { SetValue(index: number, value: Value): void }>(
  list: List,
  values: readonly Value[],
) {
  // The library's arrays count from 1.
  for (const [index, value] of values.entries()) list.SetValue(index + 1, value);
  return list;
}
