import type { EvaluationSummary } from "#interface/agent-api/session/staged-write.ts";

/** The warning of the new step as a list; without one, those of all steps stay as every write tells them. */
export function stepWarnings({
  featureId,
  warnings,
}: EvaluationSummary & { readonly featureId: string }): readonly string[] | EvaluationSummary["warnings"] {
  const own = warnings[featureId];
  return own === undefined ? warnings : [own];
}
