/*
 * Runs the two long explode tasks: working out a disassembly order, and checking that no part hits
 * another along a view's paths. Both wait for the kernel, set a time budget, fetch the requested
 * scene and measure clearances over the active features. The check only reads. Generating can also
 * write its steps into the document, so it is guarded at the start and compares revisions before
 * it writes. The helpers turn the results into rounded answers with part names.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { componentRefKey, validateComponentRef } from "#foundation/model/assembly/component-ref.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { round6, roundPoint6 } from "#interface/agent-api/references/rounding.ts";
import { budgetSignal } from "#interface/agent-api/session/budget-signal.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";
import { addExplodeView, currentExplodeViews, replaceExplodeView } from "../edits/commit-views.ts";
import { createExplodeView, withExplodeViewChanges, type StepInput } from "../edits/view-edits.ts";
import { unitsOfScene } from "../evaluation/evaluate-view.ts";
import { travelUntilBlocked } from "../generate/exit-probe.ts";
import { generateExplodeSteps, unitNames, type GeneratedSteps } from "../generate/generate-steps.ts";
import { storedSteps } from "../generate/stored-steps.ts";
import { checkExplodePaths, type PathViolation } from "../path-check/check-paths.ts";

import { explodeMethod, guardExplodeEdit, namedExplodeView, requestedModel, withPhases } from "./explode-method.ts";
import { CHECK_SPEC, GENERATE_SPEC, TASK_BUDGET_MS } from "./task-specs.ts";

/**
 * With a target only its steps are replaced and `name` is ignored. Without one a new view is
 * added, called "Assembly instructions" if no name was given.
 */
function writeSteps(target: ExplodeView | null, name: unknown, steps: readonly StepInput[]): ExplodeView {
  if (target) return replaceExplodeView(withExplodeViewChanges(target, { steps }));
  const fields = { name: isString(name) ? name : "Assembly instructions", steps };
  return addExplodeView(createExplodeView(currentExplodeViews(), fields));
}

/**
 * Flattens the nested maps of blocked exits into arrays of objects, since JSON cannot carry maps.
 * A unit that the scene does not know gets `null` as its component.
 */
function generatedPayload({ steps, datum, blocking, queries }: GeneratedSteps, scene: ExplodeScene) {
  // A key for which the scene yields no name stands for itself.
  const nameOf = (key: string): string => unitNames(scene, [key])[0] ?? key;
  return {
    steps: steps.map(({ name, unitKeys, direction, distance, forced }) => ({
      name,
      components: unitKeys.map((key) => unitsOfScene(scene).get(key)?.ref ?? null),
      units: unitKeys,
      direction: roundPoint6(direction),
      distance,
      ...(forced && { forced: { blockedBy: unitNames(scene, forced.blockedBy) } }),
    })),
    datum,
    blocking: [...blocking].map(([unit, exits]) => ({
      unit,
      exits: exits.map(({ direction, hits }) => ({
        direction: roundPoint6(direction),
        blockedBy: [...hits].map(([key, travel]) => ({ unit: key, name: nameOf(key), travel: round6(travel) })),
      })),
    })),
    queries,
  };
}

const violationPayload = ({ at, travel, volume, point, ...violation }: PathViolation): PathViolation => ({
  ...violation,
  at: round6(at),
  travel: round6(travel),
  volume: round6(volume),
  point: point && roundPoint6(point),
});

export const TASK_METHODS: Readonly<Record<string, ApiMethod>> = {
  "explode.generateSteps": explodeMethod(GENERATE_SPEC, async (api, params, name) => {
    // Only an explicit `false` prevents the write; a missing value counts as true.
    const applied = params.apply !== false;
    // Checked before the long work, so that an edit that is not allowed fails at once.
    if (applied) guardExplodeEdit(api, name);
    await api.kernelReady();
    // Made after the kernel is ready, so that waiting for it does not use up the budget.
    const signal = budgetSignal(params, TASK_BUDGET_MS);
    const { scene, base } = await requestedModel(api, params);
    if (scene.units.length < 2) {
      throw new ApiError("invalidParams", "Generate steps needs at least two parts", {
        hint: "Make components (assembly.components.create) or separate bodies first.",
      });
    }
    const target = isString(params.view) ? namedExplodeView(params) : null;
    // Remembered together with the scene and the target view, since all three must still be
    // current when the steps are written.
    const revision = api.revision();
    const measure = clearanceOf(api.kernel, api.activeFeatures(params));
    const datum = isRecord(params.datum) ? validateComponentRef(params.datum, "datum", FEATURE_CONTEXT) : null;
    // `undefined` leaves the choice of the fixed part or the gap to the generator.
    const options = {
      datum: datum ? componentRefKey(datum) : undefined,
      gap: isFiniteNumber(params.gap) ? params.gap : undefined,
    };
    let generated: GeneratedSteps;
    try {
      generated = await generateExplodeSteps(scene, travelUntilBlocked(measure, { base, signal }), options);
    } catch (error) {
      // An error counts as running out of time only if the budget signal has fired; others pass
      // through unchanged.
      if (!signal.aborted) throw error;
      throw new ApiError("cancelled", "Generate steps ran out of time", { hint: "Raise budgetMs." });
    }
    // Steps for loose bodies can be dropped here with a note. The answer below lists the steps as
    // generated, so it may hold more than the written view.
    const { steps, notes } = storedSteps(
      generated.steps,
      scene,
      "loose bodies cannot be a step (make them a component); left out",
    );
    // So much time has passed that the user may have changed the model, or opened another one.
    if (applied && api.revision() !== revision) {
      throw new ApiError("conflict", "The document changed while the steps were generated");
    }
    // Asked once more right before the write, as what held at the start may have changed during
    // the generation.
    if (applied) api.ensureWritable();
    const view = applied ? writeSteps(target, params.name, steps) : null;
    // The answer's revision is read after this wait, so that it includes the write.
    if (view) await api.state().whenSettled();
    return {
      ...(view && { view: withPhases(view) }),
      ...generatedPayload(generated, scene),
      notes: [...generated.notes, ...notes],
      applied,
      revision: api.revision(),
    };
  }),
  "explode.check": explodeMethod(CHECK_SPEC, async (api, params) => {
    await api.kernelReady();
    const signal = budgetSignal(params, TASK_BUDGET_MS);
    const view = namedExplodeView(params);
    const { scene, base } = await requestedModel(api, params);
    const { clashVolume, step } = params;
    // Numbers that were not given are left out instead of passed as `undefined`, which leaves
    // their defaults to the check. There is no catch for a spent budget as above: by its spec, the
    // answer itself carries `complete` and `cancelled`.
    const result = await checkExplodePaths(scene, view, clearanceOf(api.kernel, api.activeFeatures(params)), {
      ...(isFiniteNumber(clashVolume) && { clashVolume }),
      ...(isFiniteNumber(step) && { step }),
      base,
      signal,
    });
    return {
      ...result,
      violations: result.violations.map(violationPayload),
    };
  }),
};
