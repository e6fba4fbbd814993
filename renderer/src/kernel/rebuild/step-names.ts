import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedSketch, ProjectionStatus } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { missingReferencesReworder } from "#kernel/references/missing-reference-words.ts";

import type { RebuildState } from "./checkpoint.ts";

/** Unicode keeps these two characters for the inner use of programs. */
const NAME_MARK = /\uFDD0([^\uFDD1]*)\uFDD1/gu;

const marked = new WeakMap<FeatureRecord, FeatureRecord>();

/**
 * The step as evaluators get it: a mark stands for its name. They put that into messages and the names of bodies, so
 * checkpoints still hold when the step is renamed. A blank name stays, since bodies are then called something else.
 */
export function withNameMark(feature: FeatureRecord): FeatureRecord {
  if (feature.name.trim() === "") return feature;
  const record = marked.get(feature) ?? { ...feature, name: `\uFDD0${feature.id}\uFDD1` };
  marked.set(feature, record);
  return record;
}

/**
 * Puts the names and formulas that the steps have now into a rebuilt model; its checkpoints stay as they are. What is
 * missing is named in errors later, when all of them are known.
 */
export function fillInNames({ state, errors, warnings }: RebuildState, features: readonly FeatureRecord[]): void {
  const stepOf = (id: string) => features[state.featureOrder.get(id) ?? -1];
  const fill = (text: string) => text.replaceAll(NAME_MARK, (_mark, id: string) => stepOf(id)?.name.trim() ?? id);
  for (const body of state.bodies.values()) body.name = fill(body.name);
  const reword = missingReferencesReworder(features);
  const fillAndReword = (text: string) => reword(fill(text));
  for (const [id, message] of errors) errors.set(id, fill(message));
  for (const [id, message] of warnings) warnings.set(id, fillAndReword(message));
  for (const [id, sketch] of state.sketches) state.sketches.set(id, withMessages(sketch, fillAndReword));
}

/** A sketch that a later step has moved, with the names and formulas that its own step has now. */
export function withPresentTexts(moved: SketchFeature, { name, dimensions }: SketchFeature): SketchFeature {
  const present = new Map(dimensions.map((dimension) => [dimension.id, dimension]));
  return {
    ...moved,
    name,
    dimensions: moved.dimensions.map((dimension) => {
      const { expression: _former, ...rest } = dimension;
      const { name: presentName, expression } = present.get(dimension.id) ?? dimension;
      return Object.assign(rest, { name: presentName }, expression !== undefined && { expression });
    }),
  };
}

/** The same record where no name is quoted, since only sketches that changed are sent to the window. */
function withMessages(sketch: EvaluatedSketch, fill: (text: string) => string): EvaluatedSketch {
  const { projections = [] } = sketch;
  if (projections.every(({ message = "" }) => fill(message) === message)) return sketch;
  const filled = (status: ProjectionStatus) => (status.message ? { ...status, message: fill(status.message) } : status);
  return { ...sketch, projections: projections.map(filled) };
}
