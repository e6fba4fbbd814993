/*
 * Sums up a projection step in a single note for the history, naming what is projected and onto
 * how many faces.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { ProjectEdgesFeature } from "#foundation/model/feature-kinds/modeling/project-edges.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

function sourceText(source: ProjectEdgesFeature["source"]): string {
  if (source.kind === "edges") return countText(source.edges.length, "edge");
  // No `curves` means the whole sketch, so there is no number to give.
  return source.curves ? countText(source.curves.length, "sketch curve") : "a sketch";
}

export const projectEdgesRows = ({ source, faces }: ProjectEdgesFeature): readonly StepRow[] => [
  { note: `Projects ${sourceText(source)} onto ${countText(faces.length, "face")}, splitting them` },
];
