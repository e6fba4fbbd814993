import type { FeatureRecord } from "../document/project-document.ts";

import type { EvaluationResult } from "./evaluation-result.ts";
import type { ResultBody } from "./result-body.ts";

/** The bodies that a step of the History can work on: neither its own nor any of later steps. */
export function bodiesBefore(
  stepId: string,
  features: readonly FeatureRecord[],
  { bodies }: Pick<EvaluationResult, "bodies">,
): readonly ResultBody[] {
  const position = features.findIndex(({ id }) => id === stepId);
  const earlier = new Set(features.slice(0, Math.max(0, position)).map(({ id }) => id));
  return bodies.filter(({ createdBy }) => earlier.has(createdBy));
}
