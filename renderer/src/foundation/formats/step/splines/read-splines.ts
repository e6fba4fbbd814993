/*
 * Turns scanned records of B-spline curves and surfaces into one common shape: a degree and a full
 * knot list for each direction, and poles with weights. valuesOf first lines up the parameters
 * however the record is written, polesOf then looks up the points through the caller's PointOf,
 * and axisOf makes the knots and checks them against the number of poles. Each step can refuse a
 * record, which the two readers pass on as null, so the splines they return have positive weights
 * and as many knots as their poles and degrees call for.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { numberOf, refsOf, type StepParameter, type StepParameters, type StepRecord } from "../step-record.ts";

interface Pole {
  readonly point: Vec3;
  readonly weight: number;
}

/** One direction of a spline. Knots are listed as often as they count. */
export interface SplineAxis {
  readonly degree: number;
  readonly knots: readonly number[];
}

export interface SplineCurve {
  readonly axis: SplineAxis;
  readonly poles: readonly Pole[];
}

export interface SplineSurface {
  readonly axes: readonly [u: SplineAxis, v: SplineAxis];
  /** A row for each pole along u. */
  readonly poles: readonly (readonly Pole[])[];
}

export type PointOf = (record: number) => Vec3 | undefined;

const RATIONAL = "RATIONAL_B_SPLINE_";
/** Only the first lists its knots; those of the others follow from the degree. */
const FORMS = ["B_SPLINE_?_WITH_KNOTS", "QUASI_UNIFORM_?", "UNIFORM_?", "BEZIER_?"];
const typesOf = (what: string): readonly string[] => FORMS.map((form) => form.replace("?", what));
const [CURVES, SURFACES] = [typesOf("CURVE"), typesOf("SURFACE")];

export const SPLINE_TYPES: readonly string[] = [...CURVES, ...SURFACES];

interface SplineValues {
  readonly type: string;
  readonly values: StepParameters;
  readonly weights: StepParameter | undefined;
}

/** Null for what is no such spline. */
function valuesOf({ parts }: StepRecord, what: "CURVE" | "SURFACE"): SplineValues | null {
  const type = (what === "CURVE" ? CURVES : SURFACES).find((name) => parts.has(name));
  if (type === undefined) return null;
  // A record of several types keeps the shared parameters in this part and the knots in its own.
  // Joined in this order, they stand at the same places as in a record of one type without its
  // name.
  const general = parts.get(`B_SPLINE_${what}`);
  const own = parts.get(type) ?? [];
  // With the name before them where the record is of one type only.
  const values = general ? [...general, ...own] : own.slice(1);
  return { type, values, weights: parts.get(RATIONAL + what)?.[0] };
}

/** Null also for records that don't hold together. */
export function readSplineCurve(record: StepRecord, pointOf: PointOf): SplineCurve | null {
  const spline = valuesOf(record, "CURVE");
  if (!spline) return null;
  // The gaps pass over the form of the curve and its flags, which play no part here.
  const [degree, points, , , , counts, knots] = spline.values;
  const poles = polesOf(points, spline.weights, pointOf);
  const axis = poles && axisOf(spline.type, numberOf(degree) ?? 0, poles.length, counts, knots);
  return axis ? { axis, poles } : null;
}

/** Null also for records that don't hold together. */
export function readSplineSurface(record: StepRecord, pointOf: PointOf): SplineSurface | null {
  const spline = valuesOf(record, "SURFACE");
  if (!spline) return null;
  const [uDegree, vDegree, points, , , , , uCounts, vCounts, uKnots, vKnots] = spline.values;
  const weights = listOf(spline.weights);
  // A row that fails becomes empty and so differs in width from the others. If it is the first,
  // the width is 0 and axisOf refuses the v direction.
  const poles = listOf(points).map((row, index) => polesOf(row, weights[index], pointOf) ?? []);
  const width = poles[0]?.length ?? 0;
  const u = axisOf(spline.type, numberOf(uDegree) ?? 0, poles.length, uCounts, uKnots);
  const v = axisOf(spline.type, numberOf(vDegree) ?? 0, width, vCounts, vKnots);
  return u && v && poles.every(({ length }) => length === width) ? { axes: [u, v], poles } : null;
}

const listOf = (value: StepParameter | undefined): readonly StepParameter[] => (Array.isArray(value) ? value : []);

function polesOf(
  points: StepParameter | undefined,
  weights: StepParameter | undefined,
  pointOf: PointOf,
): readonly Pole[] | null {
  const refs = refsOf(points);
  const poles = refs.flatMap((ref, index) => {
    const point = pointOf(ref);
    const weight = weights === undefined ? 1 : numberOf(listOf(weights)[index]);
    return point && weight !== undefined && weight > 0 ? [{ point, weight }] : [];
  });
  // One pole left out would shift those after it against the knots, so a missing point or a weight
  // that isn't positive refuses the whole list.
  return poles.length === refs.length ? poles : null;
}

function axisOf(
  type: string,
  degree: number,
  poles: number,
  counts: StepParameter | undefined,
  distinct: StepParameter | undefined,
): SplineAxis | null {
  if (!Number.isInteger(degree) || degree < 1 || poles <= degree) return null;
  const values = listOf(distinct).map(numberOf);
  const times = listOf(counts).map((count) => numberOf(count) ?? 0);
  const isSound = times.length === values.length && times.every((count) => Number.isInteger(count) && count > 0);
  const total = times.reduce((sum, count) => sum + count, 0);
  if (!type.endsWith("_KNOTS")) return { degree, knots: impliedKnots(type, degree, poles) };
  // Degree 3 with 4 poles needs 8 knots, such as two distinct ones that count 4 times each.
  if (!isSound || total !== poles + degree + 1) return null;
  const knots = values.flatMap((value = Number.NaN, index) => Array<number>(times[index] ?? 0).fill(value));
  // Knots may repeat but not fall. One that is no number became NaN, which fails this comparison
  // even against itself.
  return knots.every((knot, index) => knot >= (knots[index - 1] ?? knot)) ? { degree, knots } : null;
}

function impliedKnots(type: string, degree: number, poles: number): readonly number[] {
  // The highest knot, at which the others are clamped. Seven Bézier poles of degree 3 make two
  // pieces, with knots 0,0,0,0,1,1,1,2,2,2,2; five quasi-uniform poles of that degree give
  // 0,0,0,0,1,2,2,2,2.
  const last = type.startsWith("BEZIER") ? Math.ceil((poles - 1) / degree) : poles - degree;
  return Array.from({ length: poles + degree + 1 }, (_, index) => {
    // Not clamped, so such a spline needn't reach its end poles. Quasi-uniform types begin with
    // another word and don't come here.
    if (type.startsWith("UNIFORM")) return index - degree;
    const knot = type.startsWith("BEZIER") ? Math.floor((index - 1) / degree) : index - degree;
    return Math.min(last, Math.max(0, knot));
  });
}
