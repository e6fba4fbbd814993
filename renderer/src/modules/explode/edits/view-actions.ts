/*
 * Turns the user's actions on exploded views into edits of the document. An edit takes the shown
 * view, builds a changed copy and puts that in its place, while the playback store says which view
 * is shown and which step is selected. Refusals are thrown as ExplodeEditError and are caught at
 * the outer action. Adding and moving a step set the selection after the commit, so that a refusal
 * leaves it alone.
 */
import { parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { nextSuffixedId } from "#foundation/model/assembly/element-ids.ts";
import type { ComponentRef } from "#foundation/model/assembly/part-ref.ts";
import { EXPLODE_LIMITS, type ExplodeStep, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { doOrExplain } from "#store/notices.ts";
import { selectedBodyIds } from "#store/tools/selected-references.ts";

import { ExplodeEditError } from "../explode-errors.ts";
import { setExplodePanelOpen } from "../explode-panel-slice.ts";
import { currentExplodeView, explodePlaybackStore, selectExplodeView } from "../playback/playback-store.ts";

import { addExplodeView, currentExplodeViews, deleteExplodeView, replaceExplodeView } from "./commit-views.ts";
import { createExplodeView, DEFAULT_DISTANCE, withExplodeViewChanges, type ViewInput } from "./view-edits.ts";

/** An edit by the user, who is told when it is refused. */
export const runExplodeEdit = (action: () => void): void => void doOrExplain(ExplodeEditError, action);

/**
 * Empty input gives the next free id, a numbered name and no steps. The view is selected after it
 * is in the document, so a refused one isn't shown.
 */
function addAndShow(): ExplodeView {
  const view = addExplodeView(createExplodeView(currentExplodeViews(), {}));
  selectExplodeView(view.id, 0);
  return view;
}

/** The shown one, else the first, else a new one. */
export function ensureShownExplodeView(): ExplodeView {
  const shown = currentExplodeView();
  if (shown) return shown;
  const [first] = currentExplodeViews();
  if (!first) return addAndShow();
  selectExplodeView(first.id, 0);
  return first;
}

export const openExplodePanel = (): void =>
  runExplodeEdit(() => {
    // Comes first, so the panel is open already if creating a view is then refused.
    setExplodePanelOpen(true);
    ensureShownExplodeView();
  });

export const createNextExplodeView = (): void => runExplodeEdit(() => void addAndShow());

/**
 * The id is kept out of the changes because it is what finds the view to replace. Without a shown
 * view nothing happens.
 */
export const changeShownView = (changes: Omit<ViewInput, "id">): void =>
  runExplodeEdit(() => {
    const view = currentExplodeView();
    if (view) replaceExplodeView(withExplodeViewChanges(view, changes));
  });

export const deleteShownView = (): void =>
  runExplodeEdit(() => {
    const view = currentExplodeView();
    if (view) deleteExplodeView(view);
  });

/** The parts that own what is selected. */
export function selectedComponentRefs(state = documentStore.getState()): readonly ComponentRef[] {
  const selected = new Set(selectedBodyIds(state.selection));
  // With nothing selected no part can match, so the scene isn't asked for.
  if (selected.size === 0) return [];
  // The parts come in the order of the membership, not of the selection. A part with several
  // selected bodies is listed once, and a key that can't be parsed is dropped.
  return [...currentAssemblyScene(state).membership.bodies].flatMap(([key, bodyIds]) =>
    bodyIds.some((id) => selected.has(id)) ? (parseComponentRefKey(key) ?? []) : [],
  );
}

/** After the selected step, or else at the end. */
export const addExplodeStep = (components: readonly ComponentRef[]): void =>
  runExplodeEdit(() => {
    const view = ensureShownExplodeView();
    const { steps } = view;
    if (steps.length >= EXPLODE_LIMITS.steps) throw new ExplodeEditError(`At most ${EXPLODE_LIMITS.steps} steps`);
    // With four steps and the one at 1 selected, the new one goes to 2; with none selected it goes
    // to 3 + 1 = 4, the end. In an empty view -1 + 1 gives 0.
    const index = (explodePlaybackStore.getState().selectedStep ?? steps.length - 1) + 1;
    // The name goes by the number of steps, not by the place: a third step put in second place is
    // still "Step 3".
    const added = { name: `Step ${steps.length + 1}`, components };
    replaceExplodeView(withExplodeViewChanges(view, { steps: steps.toSpliced(index, 0, stepWithId(added, steps)) }));
    explodePlaybackStore.setState({ selectedStep: index });
  });

/** The others keep theirs. */
function stepWithId(step: Pick<ExplodeStep, "name" | "components">, steps: readonly ExplodeStep[]): ExplodeStep {
  const ids = steps.map(({ id }) => id);
  return { id: nextSuffixedId("step", ids), ...step, direction: "auto", distance: DEFAULT_DISTANCE };
}

export const removeExplodeStep = (index: number): void => {
  const view = currentExplodeView();
  if (!view) return;
  changeShownView({ steps: view.steps.toSpliced(index, 1) });
  // The index may now belong to another step, or to none.
  explodePlaybackStore.setState({ selectedStep: null });
};

export const moveExplodeStep = (from: number, to: number): void =>
  runExplodeEdit(() => {
    const view = currentExplodeView();
    const step = view?.steps[from];
    if (!view || !step || to < 0 || to >= view.steps.length) return;
    // The target is the index in the finished list: moving 0 to 2 in A, B, C leaves B, C and then
    // gives B, C, A.
    const steps = view.steps.toSpliced(from, 1).toSpliced(to, 0, step);
    replaceExplodeView(withExplodeViewChanges(view, { steps }));
    explodePlaybackStore.setState({ selectedStep: to });
  });

export function patchExplodeStep(index: number, changes: Partial<Pick<ExplodeStep, "direction" | "distance">>): void {
  const view = currentExplodeView();
  const step = view?.steps[index];
  // Looking up the step first also guards the index, since with() throws on one outside the list.
  if (view && step) changeShownView({ steps: view.steps.with(index, { ...step, ...changes }) });
}
