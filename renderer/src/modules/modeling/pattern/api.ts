/*
 * Describes the pattern step to the API: its label, a summary for callers and the schema of its
 * parameters.
 */
import {
  defRef,
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * Only `bodyIds` and `pattern` are required, so a call that patterns sketches alone still has to
 * pass `bodyIds`, as an empty list.
 */
export const patternApi: ApiFeatureKindSpec = {
  label: "Pattern",
  summary:
    "Copies bodies in a linear or circular pattern (independent copies). `sketchIds` patterns whole sketches too: every further instance is a derived sketch `<step>:sketch:<n>` (n = sketch index × 1000 + instance index) whose profiles later steps extrude like a sketch's (sketches.list lists them); `bodyIds` may then be empty.",
  params: objectSchema(
    {
      bodyIds: listSchema(nonEmptyStringSchema),
      sketchIds: idListSchema,
      pattern: defRef("PatternDefinition"),
    },
    ["bodyIds", "pattern"],
  ),
};
