/*
 * Finds out what a drawing export would draw from the current selection. Selected items are tried
 * in order, and the first that leads to a sketch or a planar face becomes the source, along with a
 * name for the file.
 */
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";

export const NO_DRAWING_SOURCE = "Select a sketch or a planar face first.";

export type DrawingSource =
  | { readonly kind: "sketch"; readonly name: string; readonly sketch: SketchFeature }
  | { readonly kind: "face"; readonly name: string; readonly body: ResultBody; readonly faceIndex: number };

type Model = Pick<DocumentState, "selection" | "features" | "evaluation">;

/** The first sketch or planar face among what is selected. */
export function drawingExportSource(model: Model): DrawingSource | null {
  // Items that can't be drawn are passed over: an edge selected before a sketch doesn't stand in
  // its way.
  for (const item of model.selection) {
    const source = sourceOf(item, model);
    if (source) return source;
  }
  return null;
}

function sourceOf(item: SelectionItem, { features, evaluation }: Model): DrawingSource | null {
  // A profile leads to its whole sketch; a feature counts only if it is a sketch itself.
  if (item.kind === "sketchProfile" || item.kind === "feature") {
    const sketch = features.find(({ id }) => id === item.featureId);
    return sketch && isSketchFeature(sketch) ? { kind: "sketch", name: sketch.name, sketch } : null;
  }
  if (item.kind !== "face") return null;
  const found = findBody(evaluation, item.bodyId);
  const face = found && findFace(found, item.faceKey);
  // Also ends here when the body or the face is no longer in the evaluation.
  if (!found || face?.surface !== "plane" || !face.normal) return null;
  const [body = found] = withItemNames([found], itemsStore.getState());
  // `indexOf` goes by identity, so the renamed body has to share its face objects with `found`;
  // copies would give -1.
  return { kind: "face", name: `${body.name} face`, body, faceIndex: body.faces.indexOf(face) };
}
