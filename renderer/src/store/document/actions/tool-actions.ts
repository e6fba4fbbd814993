/*
 * Leads a tool from its start through drafts or picks to a commit. Feature drafts pass through the
 * preview with each real change, while pick sessions are set directly and commit themselves once
 * their picks are complete. The phase of a feature tool follows from whether its draft already
 * makes a feature. What happens at a commit depends on the kind: a pick session is finished, a
 * draft becomes a checked feature, and other tools commit through the functions handed to them.
 */
import { featureKindLabel } from "#foundation/model/document/feature-kinds.ts";
import { finishPickSession } from "#store/picking/pick-session-finisher.ts";
import { isPickSessionDone, startPickSession, type PickSession } from "#store/picking/pick-session.ts";
import {
  isFeatureTool,
  isPickTool,
  type ActiveTool,
  type FeatureDraft,
  type ToolPhase,
} from "#store/tools/active-tool.ts";
import { draftNamePrefix, draftToFeature, settledDraft } from "#store/tools/draft-tools.ts";
import { getTool } from "#store/tools/tool-registry.ts";

import { commitFeatures } from "../commit-features.ts";
import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions, DocumentFields } from "../document-state.ts";
import { commitCheckedFeature, makeRoomForTool } from "../evaluation/commit-check.ts";
import { endPreview, endTool, PREVIEW_FEATURE_ID, updatePreviewTool } from "../evaluation/tool-preview.ts";
import { allocateFeatureId, nextFeatureName } from "../feature-ids.ts";
import { refusedByLease } from "../refused-by-lease.ts";

type ToolActions = Pick<
  DocumentActions,
  | "beginFeatureTool"
  | "updateFeatureDraft"
  | "beginPickSession"
  | "updatePickSession"
  | "resumeTool"
  | "beginNumericEditing"
  | "endNumericEditing"
  | "commit"
  | "leaveTool"
  | "cancel"
>;

/** The life of the running tool, from its first pick to the step that it makes. */
export function toolActions(runtime: DocumentRuntime): ToolActions {
  const { get, set } = runtime;

  const setPhase = (activeTool: ActiveTool, phase: ToolPhase): void => set({ activeTool: { ...activeTool, phase } });

  const showPicks = (session: PickSession, patch: Partial<DocumentFields> = {}): void => {
    // The patch goes in with the tool, so the selection is emptied in the same update that shows
    // the picks taken from it.
    set({ ...patch, activeTool: { kind: "pick", phase: "collectingReferences", ...session } });
    // The session must be in the store by now, because commit reads the active tool from there.
    if (isPickSessionDone(session)) commit();
  };

  function commit(): void {
    const { activeTool } = get();
    // While a check of an earlier commit is under way, a second one is ignored, so pressing twice
    // does not make two features.
    if (!activeTool || runtime.commitCheck) return;
    if (isPickTool(activeTool)) {
      finishPickSession(get());
      return;
    }
    // Only another draft can help against the failure that the preview shows.
    if (typeof activeTool.previewError === "string" && !activeTool.previewPending) return;
    // An error blocks the commit only once its preview is settled; while a new one is pending, the
    // error belongs to an older draft.
    if (isFeatureTool(activeTool)) commitDraft(runtime, activeTool.draft);
    else
      getTool(activeTool.kind)?.commit(activeTool, {
        features: get().features,
        identify: (kind, label) => identify(runtime, kind, label),
        // This path goes through the check, whereas commitFeatures below takes a whole list and
        // commits it directly.
        commitFeature: (feature, selection) => commitCheckedFeature(runtime, feature, selection),
        commitFeatures: (features, selection) => commitFeatures(runtime, features, { selection }),
        update: (tool) => set({ activeTool: tool }),
      });
  }

  return {
    beginFeatureTool(draft) {
      if (refusedByLease()) return;
      // The former tool has to be out of the way before the new draft takes its place in the
      // preview.
      makeRoomForTool(runtime);
      updatePreviewTool(runtime, {
        kind: "feature",
        phase: phaseOf(draft),
        draft,
        previewEvaluation: null,
        previewPending: false,
        previewError: null,
        previewErrorRefs: null,
      });
    },
    updateFeatureDraft(update) {
      const { activeTool, evaluation } = get();
      if (!isFeatureTool(activeTool)) return;
      const changed = update(activeTool.draft, evaluation);
      // An update that returns the same draft asks for no new preview.
      if (changed === activeTool.draft) return;
      // The phase is taken from the settled draft, not from the raw change, as settling may alter
      // what the draft can make.
      const draft = settledDraft(changed, get());
      updatePreviewTool(runtime, { ...activeTool, draft, phase: phaseOf(draft) });
    },
    beginPickSession(commandId) {
      if (refusedByLease()) return;
      const { selection, evaluation } = get();
      const session = startPickSession(commandId, selection, { evaluation });
      // Checked before room is made, so a command that starts no session leaves the running tool
      // untouched.
      if (!session) return;
      makeRoomForTool(runtime);
      showPicks(session, { selection: [] });
    },
    updatePickSession(update) {
      const { activeTool } = get();
      if (!isPickTool(activeTool)) return;
      const { commandId, step, picks, problem } = activeTool;
      // The session is rebuilt without kind and phase. The update answers this very object to say
      // that nothing changed, so next is compared with it and not with the active tool.
      const session = { commandId, step, picks, problem };
      const next = update(session);
      if (next !== session) showPicks(next);
    },
    resumeTool(tool) {
      if (refusedByLease()) return;
      // The tool comes with its own state, so the preview shown until now ends first. A pick tool
      // needs no preview and is set as it is.
      endPreview(runtime);
      if (isPickTool(tool)) set({ activeTool: tool });
      else updatePreviewTool(runtime, tool);
    },
    beginNumericEditing() {
      const { activeTool } = get();
      if (activeTool) setPhase(activeTool, "numericEditing");
    },
    endNumericEditing() {
      const { activeTool } = get();
      // The phase may have moved on while a number was typed; then there is nothing to restore.
      if (activeTool?.phase !== "numericEditing") return;
      // The earlier phase is not stored: a feature tool works it out from its draft, and others
      // return to the preview.
      setPhase(activeTool, isFeatureTool(activeTool) ? phaseOf(activeTool.draft) : "preview");
    },
    commit,
    leaveTool() {
      // Unlike cancel, this first makes room as the start of another tool does, and then ends the
      // tool.
      makeRoomForTool(runtime);
      endTool(runtime);
    },
    cancel: () => endTool(runtime),
  };
}

/**
 * A trial conversion whose result is thrown away, so a fixed id and an empty name will do and no
 * feature number is used up.
 */
const phaseOf = (draft: FeatureDraft): ToolPhase =>
  draftToFeature(draft, { id: PREVIEW_FEATURE_ID, name: "" }) ? "preview" : "collectingReferences";

const identify = (runtime: DocumentRuntime, kind: string, label: string) => ({
  id: allocateFeatureId(runtime, kind),
  name: nextFeatureName(label, runtime.get().features),
});

function commitDraft(runtime: DocumentRuntime, draft: FeatureDraft): void {
  const label = draftNamePrefix(draft) ?? featureKindLabel(draft.kind);
  const feature = draftToFeature(draft, identify(runtime, draft.kind, label));
  // A draft that does not make a feature yet is left running. Otherwise the new feature is passed
  // along as the selection.
  if (feature) commitCheckedFeature(runtime, feature, [{ kind: "feature", featureId: feature.id }]);
}
