import { countText } from "#foundation/basics/text/count-text.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { getCommand } from "#store/commands/command-registry.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { notify } from "#store/notices.ts";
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

/**
 * A body goes with its whole step. Other bodies of that may be hidden, and the rest of a split body becomes whole again.
 * A mesh is gone for good.
 */
function tellWhatElseChanges({ selection, evaluation, features, referenceMeshes }: DocumentState): void {
  const meshes = referenceMeshes.filter(({ id }) =>
    selection.some((item) => item.kind === "mesh" && item.meshId === id),
  );
  const what = meshes.length > 1 ? `${meshes.length} meshes` : meshes.map(({ name }) => `"${name}"`).join("");
  if (what !== "") notify(`Deleted ${what}. Undo doesn't bring meshes back: import the file again.`);
  const selected = new Set(selection.flatMap((item) => (item.kind === "body" ? item.bodyId : [])));
  const steps = new Set([...selected].flatMap((id) => findBody(evaluation, id)?.createdBy ?? []));
  for (const { id, name, kind } of features.filter((step) => steps.has(step.id))) {
    const others = evaluation.bodies.filter((body) => body.createdBy === id && !selected.has(body.id)).length;
    if (others > 0) {
      const rest = countText(others, "other body", "other bodies");
      notify(`Deleted "${name}", and with it ${rest}. To drop one alone, subtract it from a body that it lies beside.`);
    } else if (kind === "split") {
      notify(`Deleted "${name}". To drop a piece instead, subtract it from the one that stays.`);
    }
  }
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
    tellWhatElseChanges(state);
    for (const item of state.selection) deleteItem(item, state);
    state.clearSelection();
  },
};
