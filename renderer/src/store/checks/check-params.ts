import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";
import { apiSchemaDefs } from "#store/api/api-registry.ts";

import type { CheckKind, CheckParams } from "./check-kinds.ts";

/** What is wrong with the parameters; `lenient` lets pass what a newer program may have added to stored ones. */
export function checkParamsProblems(
  { paramsSchema, problem }: Pick<CheckKind, "paramsSchema" | "problem">,
  params: CheckParams,
  { lenient = false }: { readonly lenient?: boolean } = {},
): readonly string[] {
  const isClosed = paramsSchema.additionalProperties === false;
  const schema = lenient && isClosed ? { ...paramsSchema, additionalProperties: true } : paramsSchema;
  const problems = validateSchema(params, schema, { $defs: apiSchemaDefs() });
  if (problems.length > 0) return problems;
  const text = problem?.(params) ?? null;
  return text === null ? [] : [`params: ${text}`];
}
