/*
 * Builds the labelled values that the rest of the module formats, copies and turns into checks.
 * Numbers carry no unit here, only a kind, by which they are formatted later. The flags for detail
 * and estimate are set on copies, so a value already handed out doesn't change.
 */
import { vecDistance, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Measurement, MeasurementValue } from "./measurement.ts";

/**
 * Takes the kind first and returns a maker for it, so that callers pass only label and number.
 */
const valueOfKind =
  (kind: MeasurementValue["kind"]) =>
  (label: string, value: number): MeasurementValue => ({ label, kind, value });

export const lengthValue = valueOfKind("length");
export const areaValue = valueOfKind("area");
export const volumeValue = valueOfKind("volume");
export const massValue = valueOfKind("mass");
export const angleValue = valueOfKind("angle");

export const secondary = (value: MeasurementValue): MeasurementValue => ({ ...value, secondary: true });

/**
 * An exact result returns the given array itself, not a copy.
 */
export const approxIf = (isEstimate: boolean, values: readonly MeasurementValue[]): readonly MeasurementValue[] =>
  isEstimate ? values.map((value) => ({ ...value, approx: true })) : values;

/** One length for each axis. */
export const axisValues = (labels: readonly [string, string, string], lengths: Vec3): readonly MeasurementValue[] =>
  labels.map((label, axis) => lengthValue(label, lengths[axis] ?? 0));

/**
 * Absolute parts make the order of the points irrelevant: (3, 0, 0) and (1, 4, 0) give (2, 4, 0)
 * either way round.
 */
export function deltaOf(a: Vec3, b: Vec3): Vec3 {
  const [x, y, z] = vecSub(b, a);
  return [Math.abs(x), Math.abs(y), Math.abs(z)];
}

/**
 * Points that coincide get no rows, rather than three zeros.
 */
export const deltaValues = (a: Vec3, b: Vec3): readonly MeasurementValue[] =>
  vecDistance(a, b) < 1e-9 ? [] : axisValues(["ΔX", "ΔY", "ΔZ"], deltaOf(a, b)).map(secondary);

/** The first that is no detail. */
export const mainValue = ({ values }: Measurement, kind: MeasurementValue["kind"]): MeasurementValue | undefined =>
  values.find((value) => value.kind === kind && !value.secondary);
