/*
 * Edits a stored sketch directly in the document, with no sketch session open. Curve and dimension
 * edits run through editClosedSketch, which reads the feature, applies the edit to its geometry,
 * waits for the solver and writes the solved fields back. Renaming a dimension takes a shorter,
 * synchronous path without the solver. The exported functions answer null once the change is
 * stored, or a message that can be shown to the user.
 */
import { afterSketchEdit } from "#foundation/model/profiles/following/after-sketch-edit.ts";
import type { Sketch, SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { sketchGeometry } from "#foundation/model/sketch/sketch.ts";
import { deleteSketchItems } from "#foundation/sketch-edit/delete-items.ts";
import {
  renameSketchDimension,
  setDimensionValueOrExpression,
} from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import type { EditRefusal } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { toggleConstruction } from "#foundation/sketch-edit/toggle-construction.ts";
import { solveEdit } from "#foundation/sketch-solver/solve-edit.ts";
import type { SolveResult } from "#foundation/sketch-solver/solve-request.ts";
import { documentStore } from "#store/document/document-store.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";

import { sessionProblem } from "../session/accept-edit.ts";
import { solverMissing } from "../session/commit-edit.ts";
import { storedFields } from "../session/finished-step.ts";
import { findSketchFeature } from "../session/open.ts";

const storedSketch = (id: string): SketchFeature | undefined =>
  findSketchFeature(documentStore.getState().features, id);

const notFound = (featureId: string): string => `Sketch "${featureId}" not found`;

/** Changes a sketch without opening it. Answers null, or why nothing was written. */
async function editClosedSketch(featureId: string, edit: (sketch: Sketch) => Sketch | EditRefusal) {
  // This exact object is kept, because it is compared after the solver has answered to see whether
  // the document moved on.
  const feature = storedSketch(featureId);
  if (!feature) return notFound(featureId);
  const before = sketchGeometry(feature);
  const sketch = edit(before);
  if ("reason" in sketch) return sketch.reason;
  let answer: SolveResult;
  try {
    answer = await solveEdit(getSketchSolver(), { sketch, optional: [] }, { before });
  } catch (error) {
    return solverMissing(error);
  }
  if (answer.status !== "ok") return sessionProblem(answer).message;
  // Other edits can run during the await. The comparison is by object identity, so even renaming
  // the feature counts as a change; writing anyway would lay an answer computed from the old
  // feature over the newer one.
  if (storedSketch(featureId) !== feature) return "The sketch changed meanwhile; try again";
  const document = documentStore.getState();
  const fields = storedFields(answer.sketch, feature);
  // The steps that depend on the sketch are worked out from its new fields and handed over in the
  // same call, so one undo takes back both.
  const following = afterSketchEdit(document.features, { ...feature, ...fields });
  document.editFeatureParams(featureId, { ...fields }, following);
  return null;
}

export const CURVE_EDITS = { delete: deleteSketchItems, construction: toggleConstruction };

export const editSketchCurves = (
  featureId: string,
  entityIds: readonly string[],
  mode: keyof typeof CURVE_EDITS,
): Promise<string | null> =>
  editClosedSketch(featureId, (sketch) => {
    // Ids that have left the sketch are dropped. With "l3" and "gone", "l3" is still edited; the
    // refusal comes only when no id remains.
    const ids = entityIds.filter((id) => sketchIndex(sketch).entities.has(id));
    return ids.length > 0 ? CURVE_EDITS[mode](sketch, ids) : { reason: "Those curves are no longer in the sketch" };
  });

/** A number or a formula. */
export const setSketchDimensionValue = (featureId: string, dimensionId: string, text: string): Promise<string | null> =>
  editClosedSketch(featureId, (sketch) => {
    const dimension = sketch.dimensions.find(({ id }) => id === dimensionId);
    if (!dimension) return { reason: `Dimension "${dimensionId}" not found` };
    if (dimension.driven) return { reason: `${dimension.name} is a reference dimension; it follows the geometry` };
    if (text.trim() === "") return { reason: "Enter a value" };
    return setDimensionValueOrExpression(sketch, dimensionId, { expression: text });
  });

/** A name moves no geometry, so nothing is solved. */
export function renameSketchDimensionById(featureId: string, dimensionId: string, name: string): string | null {
  const feature = storedSketch(featureId);
  if (!feature) return notFound(featureId);
  const renamed = renameSketchDimension(sketchGeometry(feature), dimensionId, name);
  if ("reason" in renamed) return renamed.reason;
  // The whole list is written, since formulas in other dimensions may use the name: renaming d1 to
  // width turns "d1 * 2" into "width * 2".
  documentStore.getState().editFeatureParams(featureId, { dimensions: renamed.dimensions });
  return null;
}
