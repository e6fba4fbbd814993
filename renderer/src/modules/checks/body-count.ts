/*
 * Defines the check kind that holds the number of bodies against a range, evaluated directly from
 * the model without the kernel.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { checkBodies } from "#store/checks/check-bodies.ts";
import type { CheckKind } from "#store/checks/check-kinds.ts";
import { checkRange, formatRange, rangeOf, rangeProblem } from "#store/checks/check-ranges.ts";

/**
 * Each limit may be left empty on its own, but `rangeProblem` refuses parameters with neither.
 */
const COUNT = { unit: "", optional: true, min: 0, integer: true } as const;

export const bodyCountCheck: CheckKind = {
  kind: "bodyCount",
  module: "checks",
  label: "Body count",
  hint: "Number of bodies within a range.",
  summary:
    "Number of bodies within a range (catches parts that fused or split unexpectedly; reference meshes are not counted).",
  paramsSchema: objectSchema({
    min: { type: "integer", minimum: 0, description: "Fewest bodies." },
    max: { type: "integer", minimum: 0, description: "Most bodies." },
  }),
  problem: rangeProblem,
  describe: (params) => `Body count ${formatRange(rangeOf(params), "")}`,
  dependsOn: () => null,
  cost: "instant",
  fields: [
    { key: "min", label: "Min", ...COUNT },
    { key: "max", label: "Max", ...COUNT },
  ],
  // A selection says nothing about a range, so the form starts out empty.
  fromSelection: () => ({}),
  evaluate(params, { evaluation }) {
    const bodyIds = checkBodies({}, evaluation).map(({ id }) => id);
    // Without bodies there is no place to point at, so no location is given; a count of 0 still
    // fails a minimum of 1.
    return checkRange(bodyIds.length, rangeOf(params), "", bodyIds.length > 0 ? [{ bodyIds }] : []);
  },
};
