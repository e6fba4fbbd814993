import type { JsonSchema } from "./json-schema.ts";
import { DEFINITIONS } from "./schema-refs.ts";

// What all methods of the agent API describe their parameters with.

/** A record that has these members and no others. */
export const objectSchema = (
  properties: Readonly<Record<string, JsonSchema>>,
  required: readonly string[] = [],
  description = "",
): JsonSchema => ({
  type: "object",
  properties,
  required,
  additionalProperties: false,
  ...(description !== "" && { description }),
});

/** A definition that all methods share. */
export const defRef = (name: string): JsonSchema => ({ $ref: DEFINITIONS + name });

export const described = (schema: JsonSchema, description: string): JsonSchema => ({ ...schema, description });

export const nonEmptyStringSchema: JsonSchema = { type: "string", minLength: 1 };
export const numberSchema: JsonSchema = { type: "number" };
export const positiveNumberSchema: JsonSchema = { type: "number", exclusiveMinimum: 0 };

export const listSchema = (items: JsonSchema, minItems?: number): JsonSchema => ({
  type: "array",
  items,
  ...(minItems !== undefined && { minItems }),
});

export const idListSchema: JsonSchema = listSchema(nonEmptyStringSchema, 1);

/** Off unless it is asked for. */
export const flagSchema: JsonSchema = { type: "boolean", default: false };

export const expectedRevisionSchema: JsonSchema = {
  type: "integer",
  minimum: 0,
  description:
    "Optimistic concurrency: the command fails with `conflict` unless the document revision still equals this value.",
};

export const readScopeSchema: JsonSchema = {
  enum: ["auto", "committed", "staged"],
  default: "auto",
  description: "`auto`: the open transaction's staged state if any, else the committed document.",
};
