/*
 * Answers a request for the clearance between bodies. The parameters become a list of body pairs,
 * either the one named by `a` and `b` or those whose boxes are close enough; the kernel measures
 * them within a time budget, and the pairs that pass the limit are rounded into the reply. The
 * number of pairs is checked before the kernel is asked.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { closeBoxPairs } from "#foundation/geometry/close-box-pairs.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { requireBody } from "#interface/agent-api/references/resolve-reference.ts";
import { roundDecimals, roundVec } from "#interface/agent-api/references/rounding.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { clearanceInTurns } from "#kernel/client/clearance-in-turns.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { BodyPair, ClearancePair } from "#kernel/protocol/measuring.ts";

import { deltaOf } from "../measurement/values.ts";

import { kernelAnswer, type MeasuredModel } from "./measure-items.ts";
import { CLEARANCE_DEFAULT_BUDGET_MS } from "./measure-specs.ts";

const MAX_CLEARANCE_PAIRS = 2000;
const DECIMALS = 6;

/** Those of the parameter `bodyIds`, each once; without it all. */
export const requestedBodies = (model: MeasuredModel, { bodyIds }: ApiParams): readonly ResultBody[] =>
  Array.isArray(bodyIds) ? [...new Set(bodyIds)].map((id) => requireBody(model, String(id))) : model.evaluation.bodies;

function requestedPairs(model: MeasuredModel, params: ApiParams, below: number): readonly BodyPair[] {
  // Either may be a plain body id or a record that holds one as `bodyId`.
  const [a, b] = [params.a, params.b].map((body) => (isRecord(body) ? body.bodyId : body));
  // Boxes are used only when neither is given. A single one is refused rather than measured
  // against everything.
  if (!isString(a) && !isString(b)) return closeBoxPairs(requestedBodies(model, params), below);
  if (!isString(a) || !isString(b)) throw new ApiError("invalidParams", "Give both a and b, or bodies");
  // Compares the bodies found, not the texts given.
  if (requireBody(model, a) === requireBody(model, b)) {
    throw new ApiError("invalidParams", "a and b must be different bodies");
  }
  return [{ a, b }];
}

function pairPayload({ evaluation }: MeasuredModel, pair: ClearancePair): object {
  const { a, b, relation, distance, pointA, pointB, overlapVolume, overlapCenter } = pair;
  return {
    a,
    b,
    aName: findBody(evaluation, a)?.name ?? a,
    bName: findBody(evaluation, b)?.name ?? b,
    relation,
    distance: roundDecimals(distance, DECIMALS),
    pointA: roundVec(pointA, DECIMALS),
    pointB: roundVec(pointB, DECIMALS),
    delta: roundVec(deltaOf(pointA, pointB), DECIMALS),
    overlapVolume: overlapVolume && roundDecimals(overlapVolume, DECIMALS),
    ...(overlapCenter && { overlapCenter: roundVec(overlapCenter, DECIMALS) }),
  };
}

export async function handleMeasureClearance(
  model: MeasuredModel & { readonly kernel: KernelClient },
  params: ApiParams,
): Promise<object> {
  // Without a limit, no pair is left out for its distance.
  const below = isFiniteNumber(params.below) ? params.below : Infinity;
  const asked = requestedPairs(model, params, below);
  // Pairs grow with the square of the bodies: 63 bodies make up to 1953, 64 up to 2016, which is
  // too many.
  if (asked.length > MAX_CLEARANCE_PAIRS) {
    const message = `${asked.length} body pairs to measure; at most ${MAX_CLEARANCE_PAIRS} per call`;
    const hint = "Pass bodyIds, or below (only pairs closer than that, by bounding box).";
    throw new ApiError("invalidParams", message, { hint });
  }
  const query = clearanceInTurns(model.kernel, model.features, asked, {
    overlap: params.overlap !== false,
    budgetMs: isFiniteNumber(params.budgetMs) ? params.budgetMs : CLEARANCE_DEFAULT_BUDGET_MS,
  });
  const { pairs, skipped } = await kernelAnswer("Clearance", query);
  // Bodies can be further apart than their boxes, so the measured distance is tested again. Pairs
  // that aren't clear of each other stay whatever the limit; a clear pair at exactly `below` goes.
  const close = pairs.filter(({ relation, distance }) => relation !== "clear" || distance < below);
  // `checkedPairs` counts what was measured, before that filter, so it can exceed the pairs
  // listed.
  return { unit: "mm", pairs: close.map((pair) => pairPayload(model, pair)), checkedPairs: pairs.length, skipped };
}
