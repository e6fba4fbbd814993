/*
 * Decides whether bodies keep a minimum gap. The parameters name one pair, a list of bodies or
 * neither; a named pair is measured as it stands, while the other two forms are first thinned to
 * pairs whose boxes lie close enough to matter. The kernel measures what remains under a time
 * budget. The outcome is then picked in a fixed order: a failing pair outranks an unknown overlap,
 * which outranks skipped pairs, and a pass needs all three to be absent.
 */
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { vecMidpoint } from "#foundation/basics/math/vec3.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { closeBoxPairs } from "#foundation/geometry/close-box-pairs.ts";
import { clearanceInTurns } from "#kernel/client/clearance-in-turns.ts";
import type { BodyPair, ClearancePair } from "#kernel/protocol/measuring.ts";
import { BODIES_PARAM_SCHEMA, checkBodies, describeBodies, listedBodyIds } from "#store/checks/check-bodies.ts";
import type { BodyNames, CheckKind, CheckParams, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkError, type CheckLocation, type CheckOutcome } from "#store/checks/check-outcome.ts";
import { formatMeasure, millimetres } from "#store/checks/check-ranges.ts";
import { selectedBodyIds } from "#store/tools/selected-references.ts";

/**
 * Applies when the context brings no budget above zero.
 */
const CLEARANCE_CHECK_BUDGET_MS = 5000;

/**
 * Half a pair gives null just like no pair at all; `clearanceProblem` has to tell the two apart.
 */
const namedPair = ({ a, b }: CheckParams): BodyPair | null => (isString(a) && isString(b) ? { a, b } : null);
const pairText = ({ a, b }: BodyPair, bodyName: BodyNames): string => `${bodyName(a)} ↔ ${bodyName(b)}`;

/** Refuses what could never fail. */
function clearanceProblem(params: CheckParams): string | null {
  const pair = namedPair(params);
  // With only `a` given there is no pair, yet one of the two is defined. Without this test such
  // parameters would be evaluated as if neither had been named.
  const isHalfAPair = !pair && (params.a ?? params.b) !== undefined;
  // Without a list the count defaults to 2 and is accepted, which stands for every pair. A list of
  // one body gives 1 >= 2 and is refused, and so is a pair that names the same body twice.
  const hasTwo = pair ? pair.a !== pair.b : (listedBodyIds(params)?.length ?? 2) >= 2;
  return hasTwo && !isHalfAPair ? null : "give a and b, or at least two bodies";
}

function locationOf(pair: ClearancePair): CheckLocation {
  const { a, b, relation, distance, pointA, pointB, overlapVolume, overlapCenter } = pair;
  // Touching pairs also come through here, with a segment from one point to the other; an overlap
  // has no gap to draw and is marked by a single point instead.
  if (relation !== "overlap") return { bodyIds: [a, b], segment: [pointA, pointB], label: millimetres(distance) };
  const label = overlapVolume === null ? "overlap" : `overlap ${formatMeasure(overlapVolume, "mm³")}`;
  return { bodyIds: [a, b], point: overlapCenter ?? vecMidpoint(pointA, pointB), label };
}

function failureText(pair: ClearancePair, min: number, bodyName: BodyNames): string {
  const names = pairText(pair, bodyName);
  if (pair.relation !== "overlap") return `${names}: ${millimetres(pair.distance)} — needs ≥ ${millimetres(min)}`;
  // A volume of 0 is left out just like an unknown one, so the text never shows an overlap of
  // nothing.
  return pair.overlapVolume ? `${names} overlap (${formatMeasure(pair.overlapVolume, "mm³")})` : `${names} overlap`;
}

async function evaluateClearanceCheck(params: CheckParams, context: CheckRunContext): Promise<CheckOutcome> {
  const { kernel, features, evaluation, bodyName, cancelled } = context;
  if (!kernel) return checkError("Needs the CAD kernel.");
  const min = Number(params.min);
  const required = { unit: "mm", expected: { min } };
  const named = namedPair(params);
  // The box limit is a hair wider than `min`, so rounding cannot drop a pair that sits right at
  // it: for 0.2 the limit is 0.200001. A named pair skips the filter and gets its distance
  // measured however far apart the bodies are.
  const pairs = named ? [named] : closeBoxPairs(checkBodies(params, evaluation), min + 1e-6);
  if (pairs.length === 0)
    return { status: "pass", value: null, ...required, message: `No bodies closer than ${millimetres(min)}` };

  const budgetMs = context.budgetMs > 0 ? context.budgetMs : CLEARANCE_CHECK_BUDGET_MS;
  const turns = { budgetMs, cancelled };
  const { pairs: measured, skipped } = await clearanceInTurns(kernel, features, pairs, turns);
  // `toSorted` copies, so `measured` keeps its order for the summaries and the failures below.
  // `closest` is undefined when no pair was measured.
  const [closest] = measured.toSorted((first, second) => first.distance - second.distance);
  // Cancelling may happen during the await, so it is asked again here before partial results can
  // turn into a verdict.
  if (!closest || cancelled()) return checkError("Stopped.");
  const summaries = measured.map(({ a, b, relation, distance, overlapVolume }) => ({
    a,
    b,
    relation,
    distance,
    overlapVolume,
  }));
  const found = { value: closest.distance, ...required, details: { pairs: summaries, skipped } };

  // An overlap fails whatever its distance. The small allowance keeps rounding from failing a pair
  // exactly at the limit, and with `min` 0 a touching pair passes, since 0 < -1e-9 is false.
  const failing = measured.filter(({ relation, distance }) => relation === "overlap" || distance < min - 1e-9);
  const [first, ...others] = failing;
  if (first) {
    const message = failureText(first, min, bodyName) + (others.length > 0 ? ` (+${others.length} more)` : "");
    return { status: "fail", ...found, message, locations: failing.map(locationOf) };
  }
  // Overlapping pairs have already failed above, so a null volume here belongs to a pair whose
  // overlap is undecided. It must not count as a pass.
  const unknown = measured.find(({ overlapVolume }) => overlapVolume === null);
  if (unknown)
    return checkError(`The overlap of ${bodyName(unknown.a)} and ${bodyName(unknown.b)} could not be computed.`);
  // A skipped pair could still be too close, so the measured ones alone cannot prove a pass. A
  // failure found among them has already been returned, as more pairs would not change it.
  if (skipped.length > 0) {
    return checkError(`Not finished within the time budget (${measured.length} of ${pairs.length} pairs).`);
  }
  const message = `${millimetres(closest.distance)} (required ≥ ${millimetres(min)})`;
  return { status: "pass", ...found, message, locations: [locationOf(closest)] };
}

export const clearanceCheck: CheckKind = {
  kind: "clearance",
  module: "measure",
  label: "Clearance",
  hint: "Smallest gap between two bodies (or every pair); overlaps fail.",
  summary:
    "Minimum clearance between bodies (print-in-place, lid/enclosure fit): fails when two bodies overlap or come closer than `min` mm (`min` 0: only overlaps fail, touching passes). One pair (`a`, `b`), the pairs of `bodies`, or every pair of bodies; pairs whose bounding boxes are farther apart than `min` cannot fail and are not measured.",
  cost: "kernel",
  paramsSchema: objectSchema(
    {
      a: nonEmptyStringSchema,
      b: nonEmptyStringSchema,
      bodies: BODIES_PARAM_SCHEMA,
      min: { type: "number", minimum: 0, description: "Smallest allowed gap, mm." },
    },
    ["min"],
  ),
  problem: clearanceProblem,
  fields: [{ key: "min", label: "Min. gap", unit: "mm", min: 0 }],
  describe(params, bodyName) {
    const pair = namedPair(params);
    return `Clearance ${pair ? pairText(pair, bodyName) : describeBodies(params, bodyName)} ≥ ${millimetres(Number(params.min))}`;
  },
  dependsOn(params) {
    const pair = namedPair(params);
    return pair ? [pair.a, pair.b] : listedBodyIds(params);
  },
  // Two bodies become a named pair, which is measured without the box filter; three or more become
  // a list, and an empty selection leaves the parameters open for every pair.
  fromSelection(selection) {
    const bodies = selectedBodyIds(selection);
    const [a, b] = bodies;
    if (bodies.length === 1) return "Select two bodies (or several, or none for every pair).";
    if (bodies.length === 2) return { a, b };
    return bodies.length === 0 ? {} : { bodies };
  },
  evaluate: evaluateClearanceCheck,
};
