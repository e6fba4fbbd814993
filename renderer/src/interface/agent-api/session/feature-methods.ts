/*
 * Turns client calls that create, edit, delete, suppress or rename a step into stage functions for
 * `context.write`. A stage gets the present steps and returns a new list, the ids that the kernel
 * must accept, and the answer for the client; it doesn't alter the list it was given. Creating and
 * editing translate the client's parameters first and then solve sketches, so what is stored is
 * the solved geometry.
 */
import type { FeatureRecord } from "#foundation/document/project-document.ts";
import { isRecord, isString } from "#foundation/document/value-tests.ts";
import type { SelectionItem } from "#foundation/selection/selection-item.ts";
import { isSketchFeature } from "#foundation/sketch/is-sketch-feature.ts";
import { sketchGeometry } from "#foundation/sketch/sketch.ts";
import { apiFeatureKindSchemas } from "#store/api/api-registry.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

import { createFeatureFromParams } from "../features/create-feature.ts";
import { editFeatureFromParams } from "../features/edit-feature.ts";
import { solveSketchFeatureParams } from "../features/solve-sketch-feature.ts";

import { findFeature } from "./find-feature.ts";
import type { ApiParams } from "./handler-context.ts";
import type { SessionMethods } from "./session-method.ts";
import type { StageWrite } from "./staged-write.ts";

/**
 * The keys are `unknown` because the operation comes straight from the client's parameters.
 * Whatever is not listed here is labelled "Union".
 */
const BOOLEAN_LABELS: ReadonlyMap<unknown, string> = new Map([
  ["subtract", "Subtract"],
  ["intersect", "Intersect"],
]);

/**
 * "box" becomes "Box"; an empty word stays empty, since `charAt(0)` then gives an empty string.
 */
const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** What the History calls a new step, before its number. */
function stepLabel(kind: string, { operation, shape }: ApiParams): string {
  if (kind === "boolean") return BOOLEAN_LABELS.get(operation) ?? "Union";
  if (kind === "primitive" && isString(shape)) return capitalised(shape);
  // A kind without a registered label is called by its own name with a capital.
  return apiFeatureKindSchemas()[kind]?.label ?? capitalised(kind);
}

/** The ids of all other kinds begin with the kind. */
const ID_PREFIXES: ReadonlyMap<string, string> = new Map([
  ["importStep", "import"],
  ["setAppearance", "appearance"],
]);

/** So that the next thing the user does can go on from the new step. */
function selectionAfter({ id: featureId, kind }: FeatureRecord): readonly SelectionItem[] {
  // Only a sketch is selected by its profile; other kinds are selected as a whole feature, and an
  // extrude leaves an empty list.
  if (kind === "extrude") return [];
  return [{ kind: kind === "sketch" ? "sketchProfile" : "feature", featureId }];
}

/** Suppressed steps and mere names can't fail. */
const patchFeature =
  (id: string, patch: Partial<FeatureRecord>): StageWrite<{ readonly featureId: string }> =>
  (features) => {
    // `findFeature` returns the very object from this list, so `indexOf` can't give -1, with which
    // `with` would replace the last step. Only a patch with `suppressed: false` marks the step as
    // touched, since it then has to be computed again.
    const feature = findFeature(features, id);
    return {
      features: features.with(features.indexOf(feature), { ...feature, ...patch }),
      touched: patch.suppressed === false ? [id] : [],
      result: { featureId: id },
    };
  };

/** A sketch is stored as solved; `shapes` tells what was added for each shape that the client described. */
async function finishSketch(feature: FeatureRecord, shapes: readonly AddedShape[]) {
  // Other kinds pass through unchanged, with an empty `extra` that callers can spread into their
  // answer.
  if (!isSketchFeature(feature)) return { feature, extra: {} };
  const { feature: solved, dof } = await solveSketchFeatureParams(feature, sketchGeometry(feature));
  return { feature: solved, extra: { dof, ...(shapes.length > 0 && { shapes }) } };
}

export const FEATURE_METHODS: SessionMethods = {
  "feature.create": (context, { kind: givenKind, params: givenParams, name: givenName }) =>
    context.write("feature.create", async (features, evaluation) => {
      // The id and the name are settled before the feature is built, because both go into it.
      // "importStep" gets an id with the prefix "import", while "extrude" is its own prefix.
      const kind = String(givenKind);
      const params = isRecord(givenParams) ? givenParams : {};
      const featureId = context.allocateFeatureId(ID_PREFIXES.get(kind) ?? kind);
      const name = isString(givenName) ? givenName : nextFeatureName(stepLabel(kind, params), features);
      const paramValues = parameterValues(context.state().parameters);
      const created = createFeatureFromParams({ id: featureId, name, kind, params, evaluation, features, paramValues });
      const { feature, extra } = await finishSketch(created.feature, created.shapes);
      return {
        features: [...features, feature],
        touched: [featureId],
        selection: selectionAfter(feature),
        result: { featureId, name, kind, ...extra },
      };
    }),
  "feature.edit": (context, { featureId: givenId, params: givenParams, name: givenName }) =>
    context.write("feature.edit", async (features, evaluation) => {
      const featureId = String(givenId);
      const existing = findFeature(features, featureId);
      const params = isRecord(givenParams) ? givenParams : {};
      const paramValues = parameterValues(context.state().parameters);
      const edited = editFeatureFromParams({ existing, params, evaluation, features, paramValues });
      // The test is for the key, not its value: `{ entities: [] }` counts as redrawn too. An edit
      // without any of these keys skips the solver, and its answer then has no `dof`.
      const isRedrawn = ["entities", "constraints", "dimensions", "profiles"].some((name) => name in params);
      const { feature, extra } = isRedrawn
        ? await finishSketch(edited.feature, edited.shapes)
        : { feature: edited.feature, extra: {} };
      // A name of blanks trims to an empty string, which is falsy, so the step keeps the name it
      // has.
      const name = (isString(givenName) && givenName.trim()) || feature.name;
      return {
        features: features.with(features.indexOf(existing), { ...feature, name }),
        touched: [featureId],
        result: { featureId, ...extra },
      };
    }),
  "feature.delete": (context, { featureId }) =>
    context.write("feature.delete", (features) => {
      // An unknown id fails here with "notFound"; the filter alone would quietly leave the list as
      // it is.
      const deleted = findFeature(features, String(featureId));
      return {
        features: features.filter((feature) => feature !== deleted),
        touched: [],
        result: { featureId },
      };
    }),
  "feature.suppress": (context, { featureId, suppressed }) =>
    context.write("feature.suppress", patchFeature(String(featureId), { suppressed: suppressed === true })),
  "feature.rename": (context, { featureId, name }) =>
    context.write("feature.rename", patchFeature(String(featureId), { name: String(name) })),
};
