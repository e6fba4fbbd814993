/*
 * Turns body ids into display names for one evaluation, which the returned function keeps.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { itemsStore } from "#store/items-store.ts";

import type { BodyNames } from "./check-kinds.ts";

/** An id that the evaluation lacks is answered as it is. */
export const bodyNameResolver =
  (evaluation: Pick<EvaluationResult, "bodies">): BodyNames =>
  (id) => {
    const body = findBody(evaluation, id);
    // Items are read at each call, so a resolver made earlier still sees later renames.
    return body ? bodyDisplayName(body, itemsStore.getState()) : id;
  };
