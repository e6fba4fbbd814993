import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";

/** The bodies of the document that aren't hidden, where they were modelled. */
export const visibleBodies = ({
  evaluation,
  hiddenBodyIds,
  isolatedBodyIds,
}: Pick<DocumentState, "evaluation" | "hiddenBodyIds" | "isolatedBodyIds">): readonly ResultBody[] =>
  evaluation.bodies.filter(({ id }) => !hiddenBodyIds.includes(id) && isolatedBodyIds?.includes(id) !== false);
