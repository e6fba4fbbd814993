import {
  anyPerpendicular,
  vecAcross,
  vecAdd,
  vecDistance,
  vecLength,
  vecMean,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import type { StepRecord } from "../step-record.ts";

import { fitCurve } from "./fit-curve.ts";
import { fitSurface, heightAbove, liesOn, type PlainSurface, type Samples } from "./fit-surface.ts";
import { readSplineCurve, readSplineSurface, type PointOf } from "./read-splines.ts";
import { sampleCurve, sampleSurface } from "./sample-splines.ts";
import type { StatementWriter } from "./statement-writer.ts";

/** What a spline may stray from the plain form, in parts of its size, whatever the file holds for certain. */
const STRAY = { least: 1e-8, most: 1e-5 };
/** Faces are bounded by their neighbours: the curve between them is often only near to where they meet. */
const STRAY_OF_CURVES = 5e-6;

/** A record that says plainly what a spline says. */
export interface PlainForm {
  readonly id: number;
  /** The spline's normals look to the inside of the plain surface. */
  readonly isTurned: boolean;
}

export class PlainForms {
  readonly #writer: StatementWriter;
  readonly #pointOf: PointOf;
  readonly #uncertainty: number;
  /** The halves of a hole are to lie on the very same cylinder. */
  readonly #surfaces: PlainSurface[] = [];

  /** The uncertainty is that of the file's lengths. */
  constructor(writer: StatementWriter, points: ReadonlyMap<number, Vec3>, uncertainty: number) {
    this.#writer = writer;
    this.#pointOf = (id) => points.get(id);
    this.#uncertainty = uncertainty;
  }

  /** Null for what is no spline, or truly one. */
  ofSurface(record: StepRecord): PlainForm | null {
    const spline = readSplineSurface(record, this.#pointOf);
    if (!spline) return null;
    const rough = sampleSurface(spline, true);
    const size = sizeOf(rough.flat().map(({ point }) => point));
    const tolerance = Math.max(STRAY.least * size, Math.min(STRAY.most * size, this.#uncertainty));
    const known = this.#surfaces.find((surface) => liesOn(surface, rough, tolerance));
    const surface = known ?? fitSurface(rough, tolerance);
    if (!surface || !liesOn(surface, sampleSurface(spline, false), tolerance)) return null;
    const id = this.#writer.surface(surface, startOfAngles(surface, rough));
    if (id === null) return null;
    if (!known) this.#surfaces.push(surface);
    return { id, isTurned: looksInwards(surface, rough) };
  }

  /** Surfaces come first, since curves are looked for on them. */
  ofCurve(record: StepRecord): PlainForm | null {
    const spline = readSplineCurve(record, this.#pointOf);
    const points = spline ? sampleCurve(spline) : [];
    const curve = fitCurve(points, this.#surfaces, STRAY_OF_CURVES * sizeOf(points));
    return curve && { id: this.#writer.curve(curve), isTurned: false };
  }
}

const sizeOf = (points: readonly Vec3[]): number =>
  points.reduce((most, point) => Math.max(most, vecDistance(point, points[0] ?? point)), 0);

/** Away from the axis: along the seam of a surface that closes, and behind any other, so that no face crosses it. */
function startOfAngles({ point, axis }: PlainSurface, samples: Samples): Vec3 {
  const arms = samples.flat().map((sample) => vecAcross(vecSub(sample.point, point), axis));
  const short = Math.max(...arms.map(vecLength)) / 100;
  const middle = vecMean(arms);
  const arm = vecLength(middle) > short ? vecNegate(middle) : arms.find((other) => vecLength(other) > short);
  return arm ? vecNormalize(arm) : anyPerpendicular(axis);
}

function looksInwards(surface: PlainSurface, samples: Samples): boolean {
  const step = "radius" in surface ? surface.radius / 100 : 1;
  const rise = samples.flat().reduce((sum, { point, normal }) => {
    const above = vecAdd(point, vecScale(normal, step));
    return sum + heightAbove(surface, above) - heightAbove(surface, point);
  }, 0);
  return rise < 0;
}
