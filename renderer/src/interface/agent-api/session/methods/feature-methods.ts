/*
 * Builds the stage functions behind the client calls that change steps, and hands them to
 * `context.write`. Each stage reads the present steps and their evaluation and returns a new list,
 * the touched ids and an answer. Creation and editing translate parameters, solve sketches and
 * work out what holds the parts; an edit may also change later steps that depend on the edited
 * one. Suppressing, renaming and deleting only swap or drop one entry. The order inside an edit
 * matters, since each stage of it builds on the step as the one before left it.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { NO_PLACEMENT } from "#foundation/geometry/placement.ts";
import { withHold } from "#foundation/model/assembly/held-by.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isMotion } from "#foundation/model/feature-kinds/maker/motions-away.ts";
import { withHolesOfTheirOwn } from "#foundation/model/feature-kinds/modeling/holes/follow-holes.ts";
import { withHolesOnPlane } from "#foundation/model/feature-kinds/modeling/holes/holes-on-plane.ts";
import { followRegions, withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";
import { withPresentPlace } from "#foundation/model/references/follow-references.ts";
import { isPutElsewhere } from "#foundation/model/references/part-hold.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { sketchGeometry } from "#foundation/model/sketch/sketch.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";
import { apiFeatureKindSchemas } from "#store/api/api-registry.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

import type { AddedShape } from "../../features/add-sketch-shape.ts";
import { createFeatureFromParams } from "../../features/create-feature.ts";
import { editInPlace } from "../../features/edit-in-place.ts";
import { filledHoleNotes } from "../../features/filled-hole-notes.ts";
import { prepareMeshDatum } from "../../features/mesh-datum-resolver.ts";
import { offPlaneNotes } from "../../features/off-plane-notes.ts";
import { withRedrawnTexts } from "../../features/redraw-texts.ts";
import { solveSketchFeatureParams } from "../../features/solve-sketch-feature.ts";
import type { TranslatedFeature } from "../../features/translate-params.ts";
import { findFeature } from "../find-feature.ts";
import type { ApiHandlerContext, ApiParams } from "../handler-context.ts";
import type { StageWrite } from "../staged-write.ts";

import type { SessionMethods } from "./session-method.ts";

/**
 * Looked up with the raw client value; an operation that is missing or not listed here is called
 * "Union".
 */
const BOOLEAN_LABELS: ReadonlyMap<unknown, string> = new Map([
  ["subtract", "Subtract"],
  ["intersect", "Intersect"],
]);

const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** What the History calls a new step, before its number. */
function stepLabel(kind: string, { operation, shape }: ApiParams): string {
  // The label follows the operation or shape rather than the kind, so a primitive with the shape
  // "box" is called "Box".
  if (kind === "boolean") return BOOLEAN_LABELS.get(operation) ?? "Union";
  if (kind === "primitive" && isString(shape)) return capitalised(shape);
  return apiFeatureKindSchemas()[kind]?.label ?? capitalised(kind);
}

/** The ids of all other kinds begin with the kind. */
const ID_PREFIXES: ReadonlyMap<string, string> = new Map([
  ["importStep", "import"],
  ["setAppearance", "appearance"],
]);

/** A blank name would leave the step's card without a title. */
const nameOr = (given: unknown, otherwise: string): string => (isString(given) && given.trim()) || otherwise;

/** So that the next thing the user does can go on from the new step. */
function selectionAfter({ id: featureId, kind }: FeatureRecord): readonly SelectionItem[] {
  // A new sketch is selected by its profile and other kinds as a whole feature, but an extrude
  // selects nothing.
  if (kind === "extrude") return [];
  return [{ kind: kind === "sketch" ? "sketchProfile" : "feature", featureId }];
}

/** For sketches that were drawn or redrawn. */
interface SketchReport {
  /** Degrees of freedom left. */
  readonly dof?: number;
  /** What was added for each shape that the client described. */
  readonly shapes?: readonly AddedShape[];
}

interface ChangedFeature extends SketchReport {
  readonly featureId: string;
}

interface NewFeature extends ChangedFeature {
  readonly name: string;
  readonly kind: string;
}

/**
 * Any of these keys in an edit means that the sketch was redrawn and has to be solved again.
 */
const SKETCH_PARAMS = ["entities", "constraints", "dimensions", "profiles"] as const;

/**
 * A sketch is stored as solved. The step brings the geometry that it had before, by which the features on the sketch
 * find their regions again.
 */
async function solved(
  former: FeatureRecord,
  { feature, shapes }: TranslatedFeature,
): Promise<{ readonly feature: FeatureRecord; readonly report: SketchReport }> {
  // Both have to be sketches, as the geometry of one is laid over the other. Anything else passes
  // through with an empty report.
  if (!isSketchFeature(former) || !isSketchFeature(feature)) return { feature, report: {} };
  // Everything but the geometry comes from the new step; the geometry is the former one, and the
  // solver gets the new geometry beside it. For a sketch just created, both are the same.
  const before = { ...feature, ...sketchGeometry(former) };
  const { feature: solvedFeature, dof } = await solveSketchFeatureParams(before, sketchGeometry(feature));
  return { feature: solvedFeature, report: { dof, ...(shapes.length > 0 && { shapes }) } };
}

const stageNewFeature =
  (context: ApiHandlerContext, given: ApiParams): StageWrite<NewFeature> =>
  async (features, evaluation) => {
    // The parameters stay `unknown` until here, so each is narrowed before use; `params` that are
    // no record count as empty.
    const kind = String(given.kind);
    const params = isRecord(given.params) ? given.params : {};
    const id = context.allocateFeatureId(ID_PREFIXES.get(kind) ?? kind);
    const name = nameOr(given.name, nextFeatureName(stepLabel(kind, params), features));
    const paramValues = parameterValues(context.state().parameters);
    // `createFeatureFromParams` answers at once, without a promise, so whatever has to be awaited
    // for the definition must be done before it.
    await prepareMeshDatum(params.definition);
    const created = createFeatureFromParams({ id, name, kind, params, features, evaluation, paramValues });
    const { feature, report } = await solved(created.feature, created);
    // The hold and the notes on filled holes are worked out from the steps before this one; the
    // new step is not in `features` yet.
    return {
      features: [...features, withHold(feature, { evaluation, features })],
      touched: [id],
      selection: selectionAfter(feature),
      result: {
        featureId: id,
        name,
        kind,
        ...report,
        ...offPlaneNotes(feature),
        ...filledHoleNotes(feature, features),
      },
    };
  };

/** Where the edited step puts its parts may depend on what held them before. */
async function heldAnew(
  { heldBy: _former, ...step }: FeatureRecord,
  earlier: readonly FeatureRecord[],
  { evaluate }: ApiHandlerContext,
): Promise<FeatureRecord> {
  // A suppressed step is not evaluated. It is returned without its former `heldBy`, which the
  // destructuring above took out.
  if (step.suppressed) return step;
  const features = [...earlier, step];
  // This costs a kernel run of its own, over the earlier steps and this one without its old hold.
  // Later steps are left out.
  return withHold(step, { evaluation: await evaluate(features), features }, NO_PLACEMENT);
}

const stageEdit =
  (context: ApiHandlerContext, given: ApiParams): StageWrite<ChangedFeature> =>
  async (features, evaluation) => {
    // `existing` is the object in `features` itself, and the lookups by `indexOf` below rely on
    // that. Searching for `present` or the edited step would give -1, and `with` would then
    // replace the last step.
    const existing = findFeature(features, String(given.featureId));
    const params = isRecord(given.params) ? given.params : {};
    const paramValues = parameterValues(context.state().parameters);
    await prepareMeshDatum(params.definition);
    // Clients read where a part stands by now, and may put it back to where it stood before.
    const moved = evaluation.movedReferences?.[existing.id];
    // From here on the edit starts from where the part stands by now, not from what was stored.
    // Without a moved reference for this step, `moved` is undefined.
    const present = withHolesOnPlane(withPresentPlace(existing, moved), moved);
    // The same list with only this step brought up to date, so that the editor finds `present`
    // both as the step to edit and in its place in the history.
    const known = features.with(features.indexOf(existing), present);
    const edited = await editInPlace(
      { existing: present, params, features: known, evaluation, paramValues },
      context.evaluate,
    );
    // Tests for the keys only, so an empty list that clears the sketch counts as redrawn too.
    const isRedrawn = SKETCH_PARAMS.some((name) => name in params);
    const drawn = { ...edited, feature: await withRedrawnTexts(edited.feature, existing, { features, evaluation }) };
    const { feature, report } = isRedrawn ? await solved(existing, drawn) : { feature: edited.feature, report: {} };
    const index = features.indexOf(existing);
    // Without a usable new name the step keeps its old one.
    const edit: FeatureRecord = { ...feature, name: nameOr(given.name, existing.name) };
    // Compared with `present`, not `existing`: a client that puts a part back to its earlier place
    // has moved it, even though the stored step says the same place.
    const isReplaced = isMotion(edit) && isPutElsewhere(edit, present);
    const named = isReplaced ? await heldAnew(edit, features.slice(0, index), context) : edit;
    // Later steps are matched to the new regions only when the client sent `entities`. The
    // comparison needs the old list, in which the sketch still has its former outline.
    const steps = withFollowing(
      features.with(index, named),
      "entities" in params ? followRegions(features, named) : [],
    );
    // Only an edit that sends `placements` goes on to `followModel` and the holes, with `known` as
    // the state before the edit. Notes on the plane likewise depend on `center` being sent.
    return {
      features:
        "placements" in params ? withHolesOfTheirOwn(followModel(steps, { features, evaluation }), known) : steps,
      touched: [existing.id],
      result: { featureId: existing.id, ...report, ...("center" in params && offPlaneNotes(feature)) },
    };
  };

/** Suppressed steps and mere names can't fail. */
const stagePatch =
  (featureId: unknown, patchOf: (feature: FeatureRecord) => Partial<FeatureRecord>): StageWrite<ChangedFeature> =>
  (features) => {
    // The patch is made from the step that was found, so that a rename can fall back on the
    // present name. A rename leaves `suppressed` out of the patch and so touches nothing.
    const feature = findFeature(features, String(featureId));
    const patch = patchOf(feature);
    return {
      features: features.with(features.indexOf(feature), { ...feature, ...patch }),
      touched: patch.suppressed === false ? [feature.id] : [],
      result: { featureId: feature.id },
    };
  };

const stageDeletion =
  (featureId: unknown): StageWrite<ChangedFeature> =>
  (features) => {
    // Dropped by identity, after `findFeature` has refused an unknown id. Nothing is touched,
    // since the step is gone; steps that used it stay in the list.
    const deleted = findFeature(features, String(featureId));
    return {
      features: features.filter((feature) => feature !== deleted),
      touched: [],
      result: { featureId: deleted.id },
    };
  };

export const FEATURE_METHODS: SessionMethods = {
  // Unlike the other methods, this one awaits the write, because the ids of the new bodies can
  // only be read from its answer.
  async "feature.create"(context, params) {
    const answer = await context.write("feature.create", stageNewFeature(context, params));
    // A step that made no body of its own gives an empty list, as when none of the bodies names it
    // in `createdBy`.
    const created = answer.bodies.filter(({ createdBy }) => createdBy === answer.featureId);
    return { ...answer, createdBodyIds: created.map(({ id }) => id) };
  },
  "feature.edit": (context, params) => context.write("feature.edit", stageEdit(context, params)),
  "feature.delete": (context, { featureId }) => context.write("feature.delete", stageDeletion(featureId)),
  "feature.suppress": (context, { featureId, suppressed }) =>
    context.write(
      "feature.suppress",
      stagePatch(featureId, () => ({ suppressed: suppressed === true })),
    ),
  "feature.rename": (context, { featureId, name }) =>
    context.write(
      "feature.rename",
      stagePatch(featureId, (feature) => ({ name: nameOr(name, feature.name) })),
    ),
};
