/*
 * Picks the bodies of the latest evaluation that an export is about, in their order there.
 */
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { selectedOfKind } from "#store/tools/selected-references.ts";

export type ExportScope = "all" | "visible" | "selected";

/** Without reference meshes. */
export function bodiesInScope(state: DocumentState, scope: ExportScope): readonly ResultBody[] {
  // Selection outweighs hiding: a hidden body that is selected is in scope. With nothing selected,
  // the answer is empty.
  const selected = new Set(selectedOfKind(state, "body").map(({ bodyId }) => bodyId));
  const hidden = new Set(state.hiddenBodyIds);
  return state.evaluation.bodies.filter(({ id }) =>
    scope === "selected" ? selected.has(id) : scope === "all" || !hidden.has(id),
  );
}
