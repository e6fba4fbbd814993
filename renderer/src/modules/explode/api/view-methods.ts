/*
 * Lists, edits, evaluates and shows exploded views. Edits share one wrapper that guards, commits,
 * waits for the state to settle and then reads the revision. Evaluating computes an answer for the
 * requested model without touching the playback stores, whereas showing a view or setting the
 * automatic spread changes those stores and reports what they hold afterwards.
 */
import { isBoolean, isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { phaseCount, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeLayoutOf } from "#foundation/model/explode/layout/explode-layout.ts";
import { explodeSceneFor, type ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { round6 } from "#interface/agent-api/references/rounding.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";

import { addExplodeView, currentExplodeViews, deleteExplodeView, replaceExplodeView } from "../edits/commit-views.ts";
import { createExplodeView, withExplodeViewChanges, type ViewInput } from "../edits/view-edits.ts";
import { evaluateExplodeView, explodePositionOf, missingPartText, unitsOfScene } from "../evaluation/evaluate-view.ts";
import { missingStepText } from "../evaluation/explode-source.ts";
import { explodeUiStore } from "../explode-ui-store.ts";
import {
  explodePlaybackStore,
  selectExplodeView,
  setAutoExplode,
  setExplodePlaying,
} from "../playback/playback-store.ts";
import { explodeDisplayState } from "../playback/shown-explosion.ts";

import { explodeMethod, guardExplodeEdit, namedExplodeView, requestedModel, withPhases } from "./explode-method.ts";
import { evaluationPayload, placedUnitsPayload } from "./explode-payloads.ts";
import { AUTO_SPEC, CREATE_SPEC, DELETE_SPEC, EVALUATE_SPEC, LIST_SPEC, SHOW_SPEC, UPDATE_SPEC } from "./view-specs.ts";

/** The fields are validated when the view is made. */
const viewFields = ({ id, name, auto, steps, trails }: ApiParams): ViewInput => ({
  ...(isString(id) && { id }),
  ...(isString(name) && { name }),
  ...((auto === null || isRecord(auto)) && { auto: auto && { amount: Number(auto.amount) } }),
  ...(Array.isArray(steps) && { steps }),
  ...(isBoolean(trails) && { trails }),
});

/**
 * Evaluating and showing both go through here, so the same `step` and `progress` mean the same
 * point in each. Values that are not numbers are passed as `undefined`, which leaves the default
 * to `explodePositionOf`.
 */
const positionOf = (view: ExplodeView, { step, progress }: ApiParams): number =>
  explodePositionOf(view, isFiniteNumber(step) ? step : undefined, isFiniteNumber(progress) ? progress : undefined);

/**
 * Gives one text for each reference without a unit in the scene, so a part missing from two steps
 * is told twice. Such a view is still listed, with these texts as its problems.
 */
const missingParts = ({ steps }: ExplodeView, scene: ExplodeScene): readonly string[] =>
  steps.flatMap((step) =>
    step.components
      .map((ref) => componentRefKey(ref))
      .filter((key) => !unitsOfScene(scene).has(key))
      .map((key) => missingPartText(step, key)),
  );

const listedView = (view: ExplodeView, scene: ExplodeScene) => ({
  ...withPhases(view),
  problems: missingParts(view, scene),
});

/**
 * `commit` returns the edited view, or just the id after a deletion, when no view is left to
 * describe. The guard must run before it, and the revision is read only after the state has
 * settled so that it includes the edit.
 */
const viewEdit = (spec: ApiMethodSpec, commit: (params: ApiParams) => ExplodeView | string): ApiMethod =>
  explodeMethod(spec, async (context, params, name) => {
    guardExplodeEdit(context, name);
    const edited = commit(params);
    await context.state().whenSettled();
    return { view: isString(edited) ? edited : withPhases(edited), revision: context.revision() };
  });

export const VIEW_METHODS: Readonly<Record<string, ApiMethod>> = {
  "explode.views.list": explodeMethod(LIST_SPEC, ({ revision }) => {
    // One scene serves both the units and the problems of each view, so a key reported as missing
    // is also absent from the listed units.
    const scene = explodeSceneFor(currentTransformContext());
    const { viewId, position, playing, autoAmount } = explodePlaybackStore.getState();
    return {
      revision: revision(),
      views: currentExplodeViews().map((view) => listedView(view, scene)),
      units: scene.units.map(({ key, ref, name, bodyIds, fastener, grounded }) => ({
        key,
        ref,
        name,
        bodyIds,
        fastener,
        grounded,
      })),
      shown: viewId === null ? null : { view: viewId, position, playing },
      autoAmount,
    };
  }),
  "explode.views.create": viewEdit(CREATE_SPEC, (params) =>
    addExplodeView(createExplodeView(currentExplodeViews(), viewFields(params))),
  ),
  "explode.views.update": viewEdit(UPDATE_SPEC, (params) =>
    replaceExplodeView(withExplodeViewChanges(namedExplodeView(params), viewFields(params))),
  ),
  "explode.views.delete": viewEdit(DELETE_SPEC, (params) => {
    // Looked up before the deletion, as its id is the answer.
    const view = namedExplodeView(params);
    deleteExplodeView(view);
    return view.id;
  }),
  "explode.evaluate": explodeMethod(EVALUATE_SPEC, async (api, params) => {
    const view = namedExplodeView(params);
    // Checked before the model is requested, so that a wrong step fails without that work.
    const problem = missingStepText(view, isFiniteNumber(params.step) ? params.step : undefined);
    if (problem !== undefined) throw new ApiError("invalidParams", problem);
    const { scene, base } = await requestedModel(api, params);
    const position = positionOf(view, params);
    const evaluation = evaluateExplodeView(scene, view, position, { base });
    // Becomes an object keyed by body id, since JSON cannot carry a map. `transforms: false`
    // leaves it out of the answer, while the boxes and trails stay.
    const transforms = [...evaluation.transforms].map(([id, matrix]) => [id, matrix.map(round6)] as const);
    return {
      view: view.id,
      position,
      phases: phaseCount(view),
      ...(params.transforms !== false && { transforms: Object.fromEntries(transforms) }),
      ...placedUnitsPayload(scene, evaluation, base),
      ...evaluationPayload(evaluation),
    };
  }),
  "explode.show": explodeMethod(SHOW_SPEC, (_, params) => {
    // Without a view the call ends the showing: the automatic amount goes to 0, the bar closes and
    // the answer holds only null and zeros.
    if (!isString(params.view)) {
      setAutoExplode(0);
      explodeUiStore.setState({ barOpen: false });
      return { view: null, position: 0, phases: 0, movedBodies: 0 };
    }
    const view = namedExplodeView(params);
    // Stopped before the position is set, so that a running playback does not carry on from there.
    setExplodePlaying(false);
    selectExplodeView(view.id, positionOf(view, params));
    explodeUiStore.setState({ barOpen: true });
    // Read back from the store, so the answer tells the position in effect and not merely the one
    // asked for.
    const { position } = explodePlaybackStore.getState();
    // No transforms on display count as no moved bodies.
    const movedBodies = explodeDisplayState().transforms?.size ?? 0;
    return { view: view.id, position, phases: phaseCount(view), movedBodies };
  }),
  "explode.auto": explodeMethod(AUTO_SPEC, (_, { amount: wanted }) => {
    setAutoExplode(Number(wanted));
    // The amount is read back as well, and the evaluation below uses this value, so the bounds fit
    // what the store holds.
    const amount = explodePlaybackStore.getState().autoAmount;
    const scene = explodeSceneFor(currentTransformContext());
    // A temporary view with the spread and no steps, which is not saved. It lets the spread run
    // through the same evaluation as a stored view, to count the moved bodies and find the bounds.
    const spread: ExplodeView = { id: "", name: "", auto: { amount }, steps: [] };
    const evaluation = evaluateExplodeView(scene, spread, 1);
    return {
      amount,
      movedBodies: evaluation.transforms.size,
      levels: explodeLayoutOf(scene).levelCount,
      bounds: placedUnitsPayload(scene, evaluation, null).bounds,
    };
  }),
};
