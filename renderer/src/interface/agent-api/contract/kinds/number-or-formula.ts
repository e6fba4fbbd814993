import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";

/** A number that may be given as a formula instead, which the step then keeps. */
export const numberOrFormula = (field: string, number: JsonSchema): Readonly<Record<string, JsonSchema>> => ({
  [field]: number,
  [`${field}Expression`]: {
    type: "string",
    minLength: 1,
    description: `A formula for \`${field}\` over document parameters (parameters.list) and sketch dimensions, such as "wall * 2".`,
  },
});
