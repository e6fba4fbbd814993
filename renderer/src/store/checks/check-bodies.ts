/*
 * Handles the optional list of bodies in a check's parameters: its schema, the bodies it stands
 * for, its wording, and how a selection fills it. Reading goes through one function that drops
 * duplicates and entries that are not strings, and its null, unlike an empty list, means that the
 * default applies.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { isMeshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { selectedBodyIds } from "#store/tools/selected-references.ts";

import type { BodyNames, CheckParams } from "./check-kinds.ts";

/** The parameter `bodies`. */
export const BODIES_PARAM_SCHEMA: JsonSchema = {
  type: "array",
  items: { type: "string", minLength: 1 },
  minItems: 1,
  description: "Body ids (default: every body).",
};

/** Each body once; null when the parameter is not given. */
export const listedBodyIds = ({ bodies }: CheckParams): readonly string[] | null =>
  Array.isArray(bodies) ? [...new Set(bodies.filter(isString))] : null;

/** The listed bodies as far as they exist, or all but the reference meshes. */
export const checkBodies = (params: CheckParams, evaluation: Pick<EvaluationResult, "bodies">): readonly ResultBody[] =>
  listedBodyIds(params)?.flatMap((id) => findBody(evaluation, id) ?? []) ??
  evaluation.bodies.filter(({ id }) => !isMeshBodyId(id));

export function bodiesFromSelection(selection: readonly SelectionItem[]): CheckParams {
  const bodies = selectedBodyIds(selection);
  // Leaves the key out when no body is selected, as an empty list would break the schema's minimum
  // of one and cover nothing.
  return bodies.length > 0 ? { bodies } : {};
}

export function describeBodies(params: CheckParams, nameOf: BodyNames): string {
  const ids = listedBodyIds(params);
  if (!ids) return "all bodies";
  // Ids are not looked up here, so bodies that are gone count too: two ids give "A, B", three give
  // "3 bodies".
  return ids.length > 2 ? `${ids.length} bodies` : ids.map(nameOf).join(", ");
}
