import { sketchItemLabel } from "#foundation/sketch-edit/item-labels.ts";

import type { RefusedSketch } from "./solve-request.ts";

export interface SolveProblem {
  /** A whole sentence; where a sketch is open, "The last valid sketch is kept." follows it. */
  readonly message: string;
  /** What the solver blames. */
  readonly ids: readonly string[];
}

/** Why a sketch was not solved. */
export function describeSolveProblem({ status, message, sketch, conflicting, redundant }: RefusedSketch): SolveProblem {
  const ids = [...new Set([...conflicting, ...redundant])];
  if (status !== "overconstrained") return { message: `${message || "The sketch could not be solved"}.`, ids };
  const reason = conflicting.length > 0 ? "these constraints conflict" : "already determined by other constraints";
  const labels = countRepeated(ids.map((id) => sketchItemLabel(sketch, id)));
  return { message: `Over-constrained — ${reason}${labels.length > 0 ? `: ${labels.join(", ")}` : ""}.`, ids };
}

/** "Tangent ×2" for a label that comes twice. */
function countRepeated(labels: readonly string[]): readonly string[] {
  const counts = new Map<string, number>();
  for (const label of labels) counts.set(label, (counts.get(label) ?? 0) + 1);
  return [...counts].map(([label, count]) => (count > 1 ? `${label} ×${count}` : label));
}
