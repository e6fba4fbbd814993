import type { Assembly } from "#foundation/assembly/assembly-document.ts";
import type { FeatureRecord } from "#foundation/document/project-document.ts";
import type { EvaluationResult } from "#foundation/evaluation/evaluation-result.ts";
import type { ItemsMeta } from "#foundation/items/items-meta.ts";

/** What queries look through. */
export interface QueriedModel {
  readonly evaluation: EvaluationResult;
  readonly features: readonly FeatureRecord[];
  readonly assembly: Assembly;
  readonly items: Pick<ItemsMeta, "parent">;
}
