/*
 * Describes a mesh id parameter as a non-empty string, with its own description for callers.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { nonEmptyStringSchema } from "#foundation/basics/json-schema/schema-pieces.ts";

export const meshIdSchema: JsonSchema = {
  ...nonEmptyStringSchema,
  description: "Reference mesh id (or its mesh: body id).",
};
