import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import { mergeFindings } from "../analysis/print-finding.ts";
import type { PrintReport } from "../analysis/print-report.ts";
import { clearanceFindings, type ClearancePass } from "../clearance/clearance-findings.ts";
import { printGrouping } from "../clearance/print-grouping.ts";
import type { PrintSettings } from "../settings/print-settings.ts";

export const wantsClearance = ({ checkClearance }: PrintSettings, bodies: readonly unknown[]): boolean =>
  checkClearance && bodies.length >= 2;

/** Adds what the kernel finds, meanwhile, between those bodies that the document's assembly prints together. */
export async function withClearance(
  analysis: Promise<PrintReport>,
  evaluation: EvaluationResult,
  pass: Omit<ClearancePass, "grouping">,
): Promise<PrintReport> {
  const { assembly } = documentStore.getState().assemblyDocument;
  const grouping = printGrouping(buildAssemblyScene(assembly, pass.features, evaluation, itemsStore.getState()));
  const [report, findings] = await Promise.all([analysis, clearanceFindings({ ...pass, grouping })]);
  return { ...report, findings: mergeFindings(report.findings, findings) };
}
