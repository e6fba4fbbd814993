/*
 * Builds the checks that hold a number between two items against a range. One factory supplies the
 * schema, the selection handling and the evaluation, and each check adds its texts, its unit and a
 * way to read its number from the measurement. Evaluation measures first, then reads, then rules
 * out references that lead to another piece, and compares last. A check may also bring an
 * objection, which can turn a pass into a failure but never the other way round.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { CheckKind, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkError, type CheckOutcome } from "#store/checks/check-outcome.ts";
import {
  checkRange,
  formatMeasure,
  formatRange,
  rangeOf,
  rangeProblem,
  rangeSchema,
} from "#store/checks/check-ranges.ts";

import { measureItems } from "../api/measure-items.ts";
import { resolveTargetPair, targetSchema } from "../api/measure-target.ts";
import type { KernelRef } from "../exact-distance.ts";
import type { Measurement } from "../measurement/measurement.ts";
import { angleOfPair, isParallel, NOTHING_BETWEEN } from "../measurement/pair.ts";
import { mainValue } from "../measurement/values.ts";

import { crossedFaces } from "./crossed-faces.ts";
import { rangeFields } from "./range-fields.ts";
import { describeTarget, measureLocations, otherPieceProblem, selectedTargets, targetBodyIds } from "./targets.ts";

interface PairCheck extends Pick<CheckKind, "kind" | "label" | "hint" | "summary"> {
  readonly unit: string;
  /** The number to hold against the range, or why there is none. */
  readonly read: (measurement: Measurement) => { value: number; details?: CheckOutcome["details"] } | string;
  /** Why a number within the range is no pass after all. */
  readonly objection?: (
    refs: readonly KernelRef[],
    measurement: Measurement,
    context: CheckRunContext,
  ) => Promise<string | null>;
}

/**
 * `texts` collects the kind, label, hint and summary, which go into the result unchanged.
 */
const pairCheck = ({ unit, read, objection, ...texts }: PairCheck): CheckKind => ({
  ...texts,
  module: "measure",
  cost: "kernel",
  paramsSchema: objectSchema({ a: targetSchema, b: targetSchema, ...rangeSchema(unit) }, ["a", "b"]),
  problem: rangeProblem,
  fields: rangeFields(unit),
  describe(params, bodyName) {
    const [a, b] = [describeTarget(params.a, bodyName), describeTarget(params.b, bodyName)];
    return `${texts.label} ${a} → ${b} ${formatRange(rangeOf(params), unit)}`;
  },
  // Two faces of one body would name it twice; the set leaves it once. A point adds no body.
  dependsOn: ({ a, b }) => [...new Set([a, b].flatMap(targetBodyIds))],
  fromSelection(selection) {
    const [a, b, third] = selectedTargets(selection);
    // Exactly two items: the third is only read to refuse larger selections.
    return a && b && !third ? { a, b } : "Select two items (bodies, faces or edges).";
  },
  async evaluate(params, context) {
    if (!context.kernel) return checkError("Needs the CAD kernel.");
    const refs = resolveTargetPair(params, context);
    const measurement = await measureItems(context, refs);
    const found = read(measurement);
    // A string is the reason why there is no number, which makes the check an error instead of a
    // failure.
    if (typeof found === "string") return checkError(found);
    // `refs` has the order of `a` and `b`, so each target is compared with what it was resolved
    // to. The first problem found is the one reported.
    const problem = otherPieceProblem(params.a, refs[0]) ?? otherPieceProblem(params.b, refs[1]);
    // Angles, and distances of parallel things, are the same for every piece.
    if (problem !== null && unit === "mm" && !isParallel(measurement)) return checkError(problem);
    const outcome = checkRange(found.value, rangeOf(params), unit, measureLocations(refs, measurement), found.details);
    // Only a pass is put to the objection, which may need further kernel measurements. Example: a
    // lid sunk 2 mm into its box reads 2 mm and passes a range of 1 to 3, until `crossedFaces`
    // returns a reason. The status then becomes a failure, while the value and locations stay.
    const reason = outcome.status === "pass" && (await objection?.(refs, measurement, context));
    return reason
      ? { ...outcome, status: "fail", message: `${formatMeasure(found.value, unit)} — ${reason}` }
      : outcome;
  },
});

export const distanceCheck = pairCheck({
  kind: "distance",
  label: "Distance",
  hint: "Distance between two items within a range.",
  summary:
    "Distance between two items within a range (mm): the exact minimum distance, or the distance of parallel faces/edges, as Measure shows it.",
  unit: "mm",
  objection: crossedFaces,
  // Without a length the note of the measurement explains why, or else the general text does. The
  // label is kept in the details because the number may be a minimum distance or one between
  // parallel items.
  read(measurement) {
    const found = mainValue(measurement, "length");
    return found ? { value: found.value, details: { measured: found.label } } : (measurement.note ?? NOTHING_BETWEEN);
  },
});

export const angleCheck = pairCheck({
  kind: "angle",
  label: "Angle",
  hint: "Angle between two faces or edges within a range.",
  summary:
    "Angle between two planar faces, two straight edges, or an edge and a face within a range (degrees; parallel items are 0°).",
  unit: "deg",
  // Compared with null and not by truthiness, since 0° is the proper angle of parallel items.
  read(measurement) {
    const value = angleOfPair(measurement);
    return value === null ? "An angle needs planar faces or straight edges." : { value };
  },
});
