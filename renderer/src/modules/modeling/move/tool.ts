/*
 * Defines the move tool and the command that starts it, and turns a finished movement into a
 * change of the document. The command picks the draft by what is selected: this tool for bodies
 * and sketch profiles, other drafts for a face or an edge. On commit a sketch goes through
 * planSketchMove, an unlinked copy is handed to the modeling slice, and the rest becomes one
 * feature at the end of the list.
 */
import { composePlacements } from "#foundation/geometry/placement.ts";
import { heldBy } from "#foundation/model/assembly/held-by.ts";
import type { MoveFeature } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import type { TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import type { TranslateFeature } from "#foundation/model/feature-kinds/modeling/translate.ts";
import { afterSketchEdit } from "#foundation/model/profiles/following/after-sketch-edit.ts";
import { withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Availability, Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ToolCommitContext } from "#store/document/tool-services.ts";
import { createDraft } from "#store/tools/draft-tools.ts";
import { isAllOfKind, selectedWholeBodyIds } from "#store/tools/selected-references.ts";
import { beginDraft } from "#store/tools/tool-command.ts";
import { defineTool } from "#store/tools/tool-registry.ts";

import { beginTool } from "../active-tools/change-tool.ts";
import { modelingSlice } from "../modeling-slice.ts";

import { planSketchMove } from "./sketch-move.ts";
import { startMove, startSketchMove } from "./start.ts";
import { anglesOf, movedPivot, movementSteps, moveTransformFields, movingBodyIds, type MoveTool } from "./state.ts";

/** It has no preview: the view draws what moves by itself. */
export const moveTool = defineTool<MoveTool>({
  kind: "move",
  module: "modeling",
  // Parts that are zero yield no step, so an empty list means that nothing has moved or turned.
  showsChange: (tool) => movementSteps(tool).length > 0,
  commit(tool, context) {
    // While an unlinked copy is being written, a second commit would start another one.
    if (tool.unlinking) return;
    // The sketch has to be tested first, because the other two ways work on bodies and such a tool
    // moves none.
    if (tool.sketch) commitSketchMove(tool, tool.sketch, context);
    else if (tool.copy && tool.linked === false)
      void modelingSlice.of(documentStore.getState()).commitUnlinkedCopy(tool);
    else context.commitFeatures([...context.features, stepOf(tool, context)]);
  },
});

function stepOf(tool: MoveTool, { identify }: ToolCommitContext): MoveFeature | TransformFeature {
  const { bodyId, bodyIds, delta, copy } = tool;
  const placement = composePlacements(movementSteps(tool));
  // A copy leaves the bodies in place, so heldBy is asked only when they really move.
  const hold = copy ? {} : heldBy(movingBodyIds(tool), placement, documentStore.getState());
  // A shift of a single body becomes a "move" feature; a copy, further bodies or a turn need
  // "transform". One body with dx = 10 is a "move", and with rz = 90 added it is a "transform".
  return copy || bodyIds || anglesOf(tool).some((degrees) => degrees !== 0)
    ? {
        ...identify("transform", "Move/Rotate"),
        suppressed: false,
        kind: "transform",
        ...moveTransformFields(tool),
        copy,
        ...hold,
      }
    : { ...identify("move", "Move"), suppressed: false, kind: "move", bodyId, ...delta, ...hold };
}

function commitSketchMove(tool: MoveTool, moved: NonNullable<MoveTool["sketch"]>, context: ToolCommitContext): void {
  const { featureId } = moved;
  const plan = planSketchMove(context.features, tool, moved);
  const selection = [{ kind: "sketchProfile", featureId }] as const;
  // Nothing is committed: the tool stays with its shift, and the card shows the reason until
  // withDelta clears it.
  if (plan.kind === "refused") context.update({ ...tool, problem: plan.reason });
  else if (plan.kind === "edited") {
    // The edited sketch takes the place of the old one, so the order of the features stays the
    // same.
    const features = context.features.map((feature) => (feature.id === featureId ? plan.sketch : feature));
    // afterSketchEdit gets the list from before the edit together with the new sketch, so it has
    // both states at hand, while withFollowing works on the list that already holds the edit.
    context.commitFeatures(withFollowing(features, afterSketchEdit(context.features, plan.sketch)), selection);
  } else {
    // The step is given as two points whose difference is the shift: a pivot at 1, 2, 0 with a
    // shift of 0, 0, 5 goes to 1, 2, 5.
    const step: TranslateFeature = {
      ...context.identify("translate", "Translate"),
      suppressed: false,
      kind: "translate",
      bodyIds: [],
      sketchIds: [featureId],
      from: tool.pivot,
      to: movedPivot(tool),
      copy: false,
    };
    context.commitFeature(step, selection);
  }
}

function moveAvailability(state: DocumentState): Availability {
  // Bodies come first because several of them may move together; past this point exactly one
  // selected item is accepted.
  if (isAllOfKind(state, "body")) return { enabled: true, recommended: true, priority: 90 };
  const [only, second] = state.selection;
  if (!only || second) {
    return { enabled: false, reason: "Select bodies, or one face, edge or sketch profile to move or rotate." };
  }
  if (only.kind === "sketchProfile") return { enabled: true, priority: 60 };
  if (only.kind === "face") return kernelUnavailable(state) ?? { enabled: true, priority: 70 };
  if (only.kind !== "edge") {
    return { enabled: false, reason: "Select one body, face, edge or sketch profile to move or rotate." };
  }
  // This draft only serves to learn whether an edge move can start and, if not, why. It is then
  // dropped, and run begins a new one.
  const created = createDraft("moveEdge", state);
  // A reason from the kernel takes precedence over one from the draft.
  return (
    kernelUnavailable(state) ??
    (created.ok ? { enabled: true, priority: 60 } : { enabled: false, reason: created.reason })
  );
}

export const moveCommand: Command = {
  id: "transform.moveRotate",
  label: "Move/Rotate",
  group: "transform",
  shortcut: "M",
  keywords: ["move", "rotate", "translate", "transform", "gizmo", "mv", "move face", "move profile"],
  when: { selectionKinds: ["body", "face", "edge", "sketchProfile"] },
  availability: moveAvailability,
  run(state) {
    // Looking at the first item is enough, since the availability admits a profile, face or edge
    // only when it is the sole selection. For bodies the whole selection is read again.
    const [first] = state.selection;
    if (first?.kind === "sketchProfile") beginTool(startSketchMove(first, state));
    else if (first?.kind === "face") beginDraft("moveFace", state);
    else if (first?.kind === "edge") beginDraft("moveEdge", state);
    else beginTool(startMove(selectedWholeBodyIds(state), state.evaluation));
  },
};
