/*
 * Joins the worker's report with the kernel's clearance findings. The analysis arrives as a
 * promise already under way, so both run side by side and the slower one sets the time.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";

import { mergeFindings } from "../analysis/print-finding.ts";
import type { PrintReport } from "../analysis/print-report.ts";
import { clearanceFindings, type ClearancePass } from "../clearance/clearance-findings.ts";
import type { PrintSettings } from "../settings/print-settings.ts";

import { documentPrintGrouping } from "./document-print-grouping.ts";

/**
 * A gap needs two bodies, so a single one never asks for the kernel.
 */
export const wantsClearance = ({ checkClearance }: PrintSettings, bodies: readonly unknown[]): boolean =>
  checkClearance && bodies.length >= 2;

/** Adds what the kernel finds, meanwhile, between those bodies that the document's assembly prints together. */
export async function withClearance(
  analysis: Promise<PrintReport>,
  evaluation: EvaluationResult,
  pass: Omit<ClearancePass, "grouping">,
): Promise<PrintReport> {
  const grouping = documentPrintGrouping(evaluation, pass.features);
  // If either side fails, the whole fails; there is no report with one half missing.
  const [report, findings] = await Promise.all([analysis, clearanceFindings({ ...pass, grouping })]);
  // The report is copied, so the one that came from the analysis keeps its own findings.
  return { ...report, findings: mergeFindings(report.findings, findings) };
}
