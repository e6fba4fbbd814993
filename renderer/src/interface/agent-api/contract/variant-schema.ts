import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";

type Members = Readonly<Record<string, JsonSchema>>;

/** One form of a value whose forms are told apart by `kind`. */
export const variantSchema = (
  kind: string,
  required: Members = {},
  description?: string,
  optional: Members = {},
): JsonSchema =>
  objectSchema({ kind: { const: kind }, ...required, ...optional }, ["kind", ...Object.keys(required)], description);
