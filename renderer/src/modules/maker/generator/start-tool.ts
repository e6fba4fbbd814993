/*
 * Begins the draft tool for one kind of placed part with given fields, or answers the reason for a
 * refusal and leaves the state as it was.
 */
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { createMakerDraft, type GeneratorDraft } from "./draft.ts";
import type { PartParams } from "./part-kind.ts";
import type { PlacedKind } from "./part-kinds.ts";

/** Answers why the tool doesn't start. One that is running gives way. */
export function startFeatureTool(
  state: DocumentState,
  kind: PlacedKind,
  params: PartParams,
  adjust = (draft: GeneratorDraft): GeneratorDraft => draft,
): string | undefined {
  const unavailable = kernelUnavailable(state);
  if (unavailable) return unavailable.reason;
  const created = createMakerDraft(kind, state, params);
  if (!created.ok) return created.reason;
  // Only after both checks have passed, so that a refused start doesn't cost the user the running
  // tool.
  if (state.activeTool) state.cancel();
  state.beginFeatureTool(adjust(created.draft));
  return undefined;
}
