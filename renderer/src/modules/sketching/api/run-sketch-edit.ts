/*
 * Runs one sketch method as a staged write on the document. The stored sketch is first brought up
 * to date with its sources, then changed by the method, given back the ids of redrawn entities and
 * solved. Only the solved feature goes into the new list of features, together with the steps that
 * follow its regions. An error on the way rejects the promise before a `StagedWrite` exists.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { sketchToEdit } from "#foundation/model/parameters/reserved-names.ts";
import { followRegions, withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";
import { keepRedrawnIds } from "#foundation/model/profiles/following/redrawn/keep-redrawn-ids.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { followSources } from "#foundation/sketch-solver/follow-sources.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { solveSketchFeatureParams } from "#interface/agent-api/features/solve-sketch-feature.ts";
import { findFeature } from "#interface/agent-api/session/find-feature.ts";
import type { ApiHandler, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { StagedWrite } from "#interface/agent-api/session/staged-write.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { hiddenParameter } from "../hidden-parameter.ts";

import { describeSketchRegions } from "./list-sketches.ts";
import type { AppliedEdit, SketchEditMethod } from "./sketch-edit-method.ts";

/** Serves a method that edits one sketch: nothing is written unless the edited sketch can be solved. */
export const runSketchEdit =
  (apply: SketchEditMethod): ApiHandler =>
  (context, params, method) =>
    context.write(method, (features, evaluation) =>
      applySketchApiEdit(apply, params, { features, parameters: context.state().parameters }, evaluation),
    );

async function applySketchApiEdit(
  apply: SketchEditMethod,
  params: ApiParams,
  document: Pick<DocumentState, "features" | "parameters">,
  evaluation: EvaluationResult,
): Promise<StagedWrite> {
  const { features } = document;
  const before = findFeature(features, String(params.featureId));
  if (!isSketchFeature(before)) {
    throw new ApiError("invalidParams", `"${before.name}" is a ${before.kind}, not a sketch`);
  }
  const { id: featureId } = before;
  // Undefined when the evaluation holds no result for this sketch.
  const evaluated = evaluation.sketches.find((sketch) => sketch.featureId === featureId);
  // The bodies may have changed since the sketch was stored.
  const current = followSources(sketchToEdit(before, document), evaluated).sketch;
  const { sketch: drawn, ...edit } = await apply(current, params, { featureId, features, evaluation });
  const sketch = keepRedrawnIds(drawn, current);
  // The same object back means that no id changed, so the answer can stay as it is. What remains
  // beside `result`, namely `mayRestate` and `optional`, goes to the solver.
  const { result, ...concessions } =
    sketch === drawn ? edit : { ...edit, result: withNewIds(edit.result, drawn, sketch) };
  const { feature, dof } = await solveSketchFeatureParams(before, sketch, concessions);

  // A new dimension has no earlier one to compare with, so it counts if it has a formula and drops
  // out if it is a plain number.
  const formulas = feature.dimensions.filter(
    ({ id, expression }) => expression !== current.dimensions.find((dimension) => dimension.id === id)?.expression,
  );
  const note = hiddenParameter(
    feature,
    formulas.map(({ id }) => id),
    document.parameters,
  );
  const { dimensionId } = result;
  // Read after solving, so a formula such as "base / 4" answers with its number. It is spread
  // after `result` and replaces a value that the method gave itself.
  const value = feature.dimensions.find(({ id }) => id === dimensionId)?.value ?? null;
  // `followRegions` gets the features from before the edit along with the solved sketch, as it
  // needs both to tell which region became which.
  return {
    features: withFollowing(
      features.map((candidate) => (candidate === before ? feature : candidate)),
      followRegions(features, feature),
    ),
    touched: [featureId],
    result: {
      featureId,
      ...result,
      ...(dimensionId !== undefined && { value }),
      dof,
      regions: describeSketchRegions(feature),
      ...(note !== null && { notes: [note] }),
    },
  };
}

/** The answer names entities as they are called in the end. */
function withNewIds(result: AppliedEdit["result"], drawn: Sketch, kept: Sketch): AppliedEdit["result"] {
  // Old and new ids are paired by their place in the list, so `keepRedrawnIds` must keep the order
  // of the entities. If a closed outline was drawn as "l1" and took the place of "ab", the answer
  // says "ab".
  const names = new Map(drawn.entities.map(({ id }, place) => [id, kept.entities[place]?.id ?? id]));
  // Goes down through lists and records and swaps each string that equals a drawn id; other values
  // pass unchanged.
  const renamed = (value: unknown): unknown => {
    if (isString(value)) return names.get(value) ?? value;
    if (Array.isArray(value)) return value.map(renamed);
    return isRecord(value) ? mapValues(value, renamed) : value;
  };
  return mapValues(result, renamed);
}

/**
 * Changes the values and leaves the names of the fields alone.
 */
const mapValues = (record: Readonly<Record<string, unknown>>, change: (value: unknown) => unknown) =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value)]));
