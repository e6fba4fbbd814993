import { nameById } from "#foundation/basics/values/by-id-or-name.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import { isNear } from "../geometry/axes.ts";
import type { RecognitionServices } from "../services.ts";

import { differenceReason, isSameVolume } from "./verify.ts";

const ANOTHER_RESULT = "A later step gives another result with the rebuilt body";
const REACH = 0.001;

/** Of plain data, apart from the noise of the file. */
function isAlike(a: unknown, b: unknown): boolean {
  if (typeof a === "number" && typeof b === "number") return isNear(a, b, REACH);
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((item, at) => isAlike(item, b[at]));
  if (!isRecord(a) || !isRecord(b)) return a === b;
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((key) => isAlike(a[key], b[key]));
}

/** Where sketches and datums lie, and what sketches took from bodies, by the step that made them. */
const figuresOf = ({ sketches, datums = [], placements = {}, editedSketches = {} }: EvaluationResult) =>
  new Map<string, unknown>([
    ...sketches.map(({ featureId, frame, curves }) => [featureId, { frame, curves }] as const),
    ...datums.map(({ featureId, frame }) => [featureId, frame] as const),
    ...Object.entries(placements),
    ...Object.entries(editedSketches).map(([id, { entities }]) => [`${id} as edited`, entities] as const),
  ]);

const isSameMesh = ({ mesh: a }: ResultBody, { mesh: b }: ResultBody): boolean =>
  a === b ||
  (a.positions.length === b.positions.length &&
    a.indices.length === b.indices.length &&
    a.positions.every((value, at) => value === b.positions[at]) &&
    a.indices.every((value, at) => value === b.indices[at]));

/** A History, and what it gives. */
interface Outcome {
  readonly features: readonly FeatureRecord[];
  readonly result: EvaluationResult;
}

/**
 * Why the steps after the rebuild don't give what they gave before. Faces that a file splits are one in the rebuild, so
 * a step may quietly take another face, or measure from the middle of a larger one; its hole is then as large as before,
 * but elsewhere. So each body that it touched is compared like the rebuilt body itself.
 */
export async function laterStepReason(
  before: Outcome,
  after: Outcome,
  [imported, rebuilt]: readonly [ResultBody, ResultBody],
  { compare }: Pick<RecognitionServices, "compare">,
): Promise<string | null> {
  const { errors } = after.result;
  const failed = Object.keys(errors).find((id) => !(id in before.result.errors));
  if (failed !== undefined) {
    return `"${nameById(after.features, failed)}" fails with the rebuilt body: ${errors[failed]}`;
  }
  const isVerified = (former: ResultBody, now: ResultBody): boolean =>
    isSameMesh(former, now) || (former.id === imported.id && isSameMesh(former, imported) && isSameMesh(now, rebuilt));

  const touched: ResultBody[] = [];
  for (const former of before.result.bodies) {
    const now = findBody(after.result, former.id);
    if (!now || !isSameVolume(former.volume, now.volume, former)) return ANOTHER_RESULT;
    if (!isVerified(former, now)) touched.push(former);
  }
  const figures = figuresOf(after.result);
  const isSame =
    before.result.bodies.length === after.result.bodies.length &&
    [...figuresOf(before.result)].every(([id, figure]) => isAlike(figure, figures.get(id)));
  if (!isSame) return ANOTHER_RESULT;
  if (touched.length === 0) return null;
  const { pairs } = await compare([...before.features, ...after.features], {
    pairs: touched.map(({ id }) => ({ a: id, b: id })),
    stepsOfA: before.features.length,
  });
  const isUnchanged = touched.every((body, at) => pairs[at] && differenceReason(pairs[at], body) === null);
  return isUnchanged ? null : ANOTHER_RESULT;
}
