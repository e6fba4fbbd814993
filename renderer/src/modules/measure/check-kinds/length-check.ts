/*
 * Holds one size of a single edge, face or body against a range. The chosen quantity picks a row
 * of a table, and the labels in that row are looked up among the values that measuring the item
 * gives. Evaluation resolves the target, makes sure that it still is the piece that was meant,
 * measures it and only then compares; whatever stops it on the way is an error, not a failed
 * check.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { CheckKind, CheckParams } from "#store/checks/check-kinds.ts";
import { checkError } from "#store/checks/check-outcome.ts";
import { checkRange, formatRange, rangeOf, rangeProblem, rangeSchema } from "#store/checks/check-ranges.ts";

import { measureItems } from "../api/measure-items.ts";
import { measureRefToTarget, resolveMeasureTarget, targetSchema } from "../api/measure-target.ts";
import { selectionMeasureRefs } from "../measurement/measure-ref.ts";

import { rangeFields } from "./range-fields.ts";
import { describeTarget, measureLocations, otherPieceProblem, targetBodyIds } from "./targets.ts";

interface LengthQuantity {
  /**
   * What `params.quantity` holds and the schema offers as a choice.
   */
  readonly quantity: string;
  /** The values of a measurement that are this quantity; the first also names it. */
  readonly labels: readonly [string, ...string[]];
  readonly unit: string;
}

/**
 * The first row doubles as the fallback of `quantityOf`, so length has to stay on top. Labels are
 * compared letter by letter with those of the measurement; a renamed label there would no longer
 * be found.
 */
export const LENGTH_QUANTITIES: readonly [LengthQuantity, ...LengthQuantity[]] = [
  { quantity: "length", labels: ["Length", "Arc length", "Circumference"], unit: "mm" },
  { quantity: "diameter", labels: ["Diameter"], unit: "mm" },
  { quantity: "radius", labels: ["Radius"], unit: "mm" },
  { quantity: "width", labels: ["Width (X)"], unit: "mm" },
  { quantity: "depth", labels: ["Depth (Y)"], unit: "mm" },
  { quantity: "height", labels: ["Height (Z)"], unit: "mm" },
  { quantity: "area", labels: ["Area", "Surface area"], unit: "mm²" },
];

/**
 * What a new check starts with, by the kind of the selected item; the values have to be quantities
 * of the table above.
 */
const USUAL_QUANTITY = { edge: "length", face: "area", body: "height" } as const;

/**
 * A missing or unknown quantity reads as length, in line with the default in the schema.
 */
const quantityOf = (params: CheckParams): LengthQuantity =>
  LENGTH_QUANTITIES.find(({ quantity }) => quantity === params.quantity) ?? LENGTH_QUANTITIES[0];

export const lengthCheck: CheckKind = {
  kind: "length",
  module: "measure",
  label: "Length",
  hint: "A length, diameter, area or size of one item.",
  summary:
    "A size of one item within a range: edge length, circle/cylinder diameter or radius, body width/depth/height (box), or face/body area (`quantity`; mm or mm²).",
  cost: "instant",
  paramsSchema: objectSchema(
    {
      target: targetSchema,
      quantity: {
        enum: LENGTH_QUANTITIES.map(({ quantity }) => quantity),
        default: "length",
        description: "Which size of the target.",
      },
      ...rangeSchema("mm (mm² for area)"),
    },
    ["target"],
  ),
  problem: rangeProblem,
  fields: rangeFields("mm"),
  describe(params, bodyName) {
    const { labels, unit } = quantityOf(params);
    return `${labels[0]} of ${describeTarget(params.target, bodyName)} ${formatRange(rangeOf(params), unit)}`;
  },
  dependsOn: ({ target }) => targetBodyIds(target),
  fromSelection(selection) {
    const [ref, another] = selectionMeasureRefs(selection);
    // Refuses an empty selection, a second item, and a reference that belongs to no body.
    if (!ref || another || !("bodyId" in ref)) return "Select one edge, face or body.";
    return { target: measureRefToTarget(ref), quantity: USUAL_QUANTITY[ref.kind] };
  },
  async evaluate(params, context) {
    const { labels, unit } = quantityOf(params);
    const refs = [resolveMeasureTarget(params.target, context, "target")] as const;
    // Asked before measuring, because another piece of the same face or edge has a size of its own
    // that could fall within the range by chance.
    const problem = otherPieceProblem(params.target, refs[0]);
    if (problem !== null) return checkError(problem);
    const measurement = await measureItems(context, refs);
    // Takes the first value with a fitting label. Asking for the diameter of an item that has none
    // finds nothing and ends in an error that says so.
    const found = measurement.values.find(({ label }) => labels.includes(label));
    if (!found) return checkError(`${measurement.title} has no ${labels[0].toLowerCase()}.`);
    return checkRange(found.value, rangeOf(params), unit, measureLocations(refs, measurement));
  },
};
