import type { JsonSchema } from "./json-schema.ts";
import { objectSchema } from "./schema-pieces.ts";

type Members = Readonly<Record<string, JsonSchema>>;

/** One form of a value whose forms are told apart by `kind`. */
export const variantSchema = (
  kind: string,
  required: Members,
  description?: string,
  optional: Members = {},
): JsonSchema =>
  objectSchema({ kind: { const: kind }, ...required, ...optional }, ["kind", ...Object.keys(required)], description);
