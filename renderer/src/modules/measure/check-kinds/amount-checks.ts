/*
 * Defines the checks that hold the total volume or mass of some bodies within a range. Both come
 * from one factory, which supplies the parameters, the form fields, the wording and the
 * evaluation; a check adds its unit, its texts and how to add up the bodies. The totals come from
 * volumes in the evaluation, so no kernel query is involved.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { bodyMaterialIds } from "#foundation/model/appearance/body-appearance.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import {
  BODIES_PARAM_SCHEMA,
  bodiesFromSelection,
  checkBodies,
  describeBodies,
  listedBodyIds,
} from "#store/checks/check-bodies.ts";
import type { CheckKind, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkRange, formatRange, rangeOf, rangeProblem, rangeSchema } from "#store/checks/check-ranges.ts";

import { solidMass } from "../measurement/amounts.ts";

import { rangeFields } from "./range-fields.ts";

interface AmountCheck extends Pick<CheckKind, "kind" | "label" | "hint" | "summary" | "fingerprint"> {
  readonly unit: string;
  readonly total: (bodies: readonly ResultBody[], context: CheckRunContext) => number;
}

/**
 * `unit` and `total` are taken out here because they serve the factory and are no part of a
 * `CheckKind`. The shared fields come after the check's own.
 */
const amountCheck = ({ unit, total, ...own }: AmountCheck): CheckKind => ({
  ...own,
  module: "measure",
  cost: "instant",
  paramsSchema: objectSchema({ bodies: BODIES_PARAM_SCHEMA, ...rangeSchema(unit) }),
  problem: rangeProblem,
  fields: rangeFields(unit),
  describe: (params, bodyName) =>
    `${own.label} of ${describeBodies(params, bodyName)} ${formatRange(rangeOf(params), unit)}`,
  dependsOn: listedBodyIds,
  fromSelection: bodiesFromSelection,
  evaluate(params, context) {
    // A body listed twice counts once: a box of 1000 mm³ named two times passes a range of 990 to
    // 1010.
    const bodies = checkBodies(params, context.evaluation);
    // All bodies go into a single entry, as the total belongs to them together and not to one of
    // them.
    return checkRange(total(bodies, context), rangeOf(params), unit, [{ bodyIds: bodies.map(({ id }) => id) }]);
  },
});

export const volumeCheck = amountCheck({
  kind: "volume",
  label: "Volume",
  hint: "Volume of the selected bodies (or all) within a range.",
  summary: "Exact B-rep volume of the bodies (default: all) within a range, mm³.",
  unit: "mm³",
  total: (bodies) => sumOf(bodies, ({ volume }) => volume),
});

export const massCheck = amountCheck({
  kind: "mass",
  label: "Mass",
  hint: "Mass of the selected bodies (or all), by their materials.",
  summary:
    "Mass of the bodies (default: all) within a range, g: exact volume × the density of the material set with each body’s appearance (PLA otherwise), solid.",
  unit: "g",
  // A new material changes the mass but not the shape, so the materials must be part of what tells
  // whether an old result still holds. The map is spread into pairs because JSON would turn a Map
  // itself into an empty object.
  fingerprint: (_, { features }) => JSON.stringify([...bodyMaterialIds(features)]),
  total(bodies, { features }) {
    const materials = bodyMaterialIds(features);
    // A body without a material passes undefined, and PLA is then assumed. 1000 mm³ of PETG come
    // to 1.27 g.
    return sumOf(bodies, ({ id, volume }) => solidMass(volume, materials.get(id)).value);
  },
});
