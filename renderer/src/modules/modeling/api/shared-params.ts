/*
 * Holds pieces of parameter schema that step kinds can spread into their own: how a new solid
 * combines with an existing body, and a number together with its formula. For the field `width`,
 * formulaParams yields `width` and `widthExpression`.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { nonEmptyStringSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { BODY_OPERATIONS } from "#foundation/model/feature-kinds/body-operation.ts";

/**
 * Maps field names to schemas, the form that lets one set be spread into another.
 */
type Params = Readonly<Record<string, JsonSchema>>;

/** Of a step that makes a solid. */
export const OPERATION_PARAMS: Params = {
  operation: {
    enum: BODY_OPERATIONS,
    default: "new",
    description:
      "New body, or join into / cut from / intersect with `targetBodyId` (default: the most recently changed body).",
  },
  targetBodyId: nonEmptyStringSchema,
  resultBodyName: nonEmptyStringSchema,
};

/** A number, and the formula that may stand in for it. */
export const formulaParams = (field: string, number: JsonSchema): Params => ({
  [field]: number,
  [`${field}Expression`]: {
    ...nonEmptyStringSchema,
    description: `Formula over document parameters (\`parameters.list\`), e.g. "wall * 2"; resolved into \`${field}\`.`,
  },
});
