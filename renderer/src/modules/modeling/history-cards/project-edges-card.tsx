/*
 * Sums up a projection step in one sentence for the history.
 */
import type { ReactNode } from "react";

import type { ProjectEdgesFeature } from "#foundation/model/feature-kinds/modeling/project-edges.ts";
import type { HistoryCardProps } from "#interface/ui-modules/history-cards.ts";

/**
 * Only exactly 1 is singular, so 0 gives "0 edges".
 */
const count = (number: number, noun: string): string => `${number} ${noun}${number === 1 ? "" : "s"}`;

function sourceText(source: ProjectEdgesFeature["source"]): string {
  if (source.kind === "edges") return count(source.edges.length, "edge");
  // A missing list means the whole sketch, which gets no number; an empty one would read "0 sketch
  // curves".
  return source.curves ? count(source.curves.length, "sketch curve") : "a sketch";
}

export const ProjectEdgesCard = ({
  feature: { source, faces },
  className,
}: HistoryCardProps<ProjectEdgesFeature>): ReactNode => (
  <p className={className}>{`Projects ${sourceText(source)} onto ${count(faces.length, "face")}, splitting them`}</p>
);
