import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { itemsStore } from "#store/items-store.ts";

import { clearanceFindings } from "../clearance/clearance-findings.ts";

import { documentPrintGrouping } from "./document-print-grouping.ts";

const BUDGET_MS = 3000;

/**
 * Says which bodies the one that was just laid on the plate runs into, as a lid does that drops into its box. Null when
 * there are none, and when the kernel can't tell: the placement stands either way.
 */
export async function placedOverlaps(
  bodyId: string,
  evaluation: EvaluationResult,
  { kernel, features }: { readonly kernel: KernelClient; readonly features: readonly FeatureRecord[] },
): Promise<string | null> {
  const all = documentPrintGrouping(evaluation, features);
  const findings = await clearanceFindings({
    kernel,
    features,
    bodies: withItemNames(evaluation.bodies, itemsStore.getState()),
    minClearanceMm: 0,
    grouping: { ...all, togetherNote: (a, b) => (a === bodyId || b === bodyId ? all.togetherNote(a, b) : null) },
    budgetMs: BUDGET_MS,
  }).catch(() => []);
  const overlaps = findings.filter(({ kind }) => kind === "overlap");
  return overlaps.length > 0 ? overlaps.map(({ message }) => message).join(" ") : null;
}
