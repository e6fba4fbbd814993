import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { getCommand } from "#store/commands/command-registry.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { isAllOfKind } from "#store/tools/selected-references.ts";

/** Parts of a body or of a sketch have commands of their own. */
const COMMANDS_OF_PARTS = [
  ["face", "tools.deleteFace"],
  ["sketchCurve", "sketch.deleteCurves"],
] as const;

/** A step that is named twice, as by two copies of one pattern, is gone the second time and costs no step of undo. */
function deleteItem(item: SelectionItem, state: DocumentState): void {
  if (item.kind === "mesh") state.removeReferenceMesh(item.meshId);
  else if (item.kind === "body") state.deleteFeature(findBody(state.evaluation, item.bodyId)?.createdBy ?? []);
  else if (item.kind !== "sketchCurve" && "featureId" in item) state.deleteFeature(item.featureId);
}

export const deleteCommand: Command = {
  id: "transform.delete",
  label: "Delete",
  group: "transform",
  shortcut: "Del",
  keywords: ["remove", "erase"],
  availability: ({ selection }) => (selection.length > 0 ? ENABLED : { enabled: false, reason: "Nothing selected." }),
  run(state) {
    const [, commandId] = COMMANDS_OF_PARTS.find(([kind]) => isAllOfKind(state, kind)) ?? [];
    if (commandId !== undefined) {
      const command = getCommand(commandId);
      if (command?.availability(state).enabled) command.run(state);
      return;
    }
    for (const item of state.selection) deleteItem(item, state);
    state.clearSelection();
  },
};
