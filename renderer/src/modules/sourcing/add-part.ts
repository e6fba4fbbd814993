/*
 * Adds a downloaded part to the document from the user's side. The import step is first evaluated
 * behind the active features; the bodies from that trial then serve to find the placement in the
 * picked hole and the selection. Nothing is committed until the trial has succeeded and the
 * document is still the one it ran on.
 */
import { withHold } from "#foundation/model/assembly/held-by.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import type { PartDownload } from "./catalogue/download.ts";
import { bodiesCreatedBy, catalogueImportFeature } from "./import-step.ts";
import { holeAxisOfFace, placePartInHole, type PickedFace } from "./place-in-hole.ts";

/**
 * Tries the part in the kernel, then commits it with its placement as one step of undo and selects its bodies. Answers
 * whether it went into the hole; fails with a sentence and leaves the document alone.
 */
export async function addCataloguePart(
  { getState, evaluateCheck }: StoreSliceContext,
  download: PartDownload,
  face: PickedFace | null,
): Promise<boolean> {
  const { features, rollbackBefore } = getState();
  const step = catalogueImportFeature(download, features, getState().allocateFeatureId("import"));
  const trial = await evaluateCheck([...activeFeatures(features, rollbackBefore), step]);
  if (trial.kind !== "done")
    throw new Error(trial.kind === "busy" ? "The CAD kernel is busy; try again." : trial.message);
  const failure = trial.result.errors[step.id];
  if (failure !== undefined) throw new Error(failure);
  // The trial is awaited, so the features may have been replaced meanwhile. Comparing by identity
  // is enough to notice a new list.
  if (getState().features !== features || getState().rollbackBefore !== rollbackBefore) {
    throw new Error("The document changed meanwhile; try again.");
  }

  const bodies = bodiesCreatedBy(trial.result, step.id);
  const hole = face && holeAxisOfFace(trial.result, face);
  const placement =
    hole &&
    placePartInHole(bodies, hole, {
      id: getState().allocateFeatureId("transform"),
      name: `Place ${download.part.name}`,
    });
  const selection = bodies.map(({ id }): SelectionItem => ({ kind: "body", bodyId: id }));
  // The trial can stand for the new document only if no transform follows and no steps are rolled
  // back. With the rollback before "later", for example, the trial never evaluated "later".
  const isWholeResult = !placement && rollbackBefore === null;
  const steps = [...features, step];
  const placed = placement ? [withHold(placement, { evaluation: trial.result, features: steps })] : [];
  const isCommitted = getState().commitDocumentChange([...steps, ...placed], {
    selection,
    keepRollback: true,
    ...(isWholeResult && { evaluation: trial.result }),
  });
  // A refused commit gives no reason, so it is worked out here: the lease if it blocks edits,
  // otherwise the active tool.
  if (!isCommitted) throw new Error(leaseBlocksEdits() ? leaseBusyMessage() : TOOL_IS_ACTIVE);
  // False also covers a picked face that gave no hole or no fit; the part is in the document all
  // the same.
  return placement !== null;
}
