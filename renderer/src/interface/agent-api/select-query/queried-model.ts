/*
 * Bundles what one query reads: the evaluated bodies, the steps that `createdBy` is looked up in,
 * and the assembly and item parents that component queries use.
 */
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ItemsMeta } from "#foundation/model/items/items-meta.ts";

/** What queries look through. */
export interface QueriedModel {
  readonly evaluation: EvaluationResult;
  readonly features: readonly FeatureRecord[];
  readonly assembly: Assembly;
  readonly items: Pick<ItemsMeta, "parent">;
}
