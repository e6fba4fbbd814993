/*
 * Draws the docked panel where exploded views are picked, created, spread, checked and edited step
 * by step. The panel reads the transform context, the shown view's id and the task, check and note
 * state from stores, finds the view by its id and hands it down to small line components as props.
 * Edits go the other way, through actions on the shown view or on a step's index, so the
 * components keep no copy of the view. One path check feeds both the result lines and the blocked
 * marks on the steps.
 */
import CircleCheck from "lucide-react/icons/circle-check";
import Plus from "lucide-react/icons/plus";
import Route from "lucide-react/icons/route";
import Trash2 from "lucide-react/icons/trash-2";
import Wand from "lucide-react/icons/wand-sparkles";
import X from "lucide-react/icons/x";
import { useEffect, type ReactNode } from "react";

import { clamp } from "#foundation/basics/math/clamp.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { stepOffset, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { useFirstClicks } from "#interface/kit/buttons/first-click.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { ToolNumberInput } from "#interface/tool-card/tool-number-input.tsx";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import {
  addExplodeStep,
  changeShownView,
  createNextExplodeView,
  deleteShownView,
  selectedComponentRefs,
} from "../edits/view-actions.ts";
import { setExplodePanelOpen } from "../explode-panel-slice.ts";
import { explodeUiStore, type ExplodeTask } from "../explode-ui-store.ts";
import { currentNotes } from "../generate/generation-notes.ts";
import type { PathCheckResult } from "../path-check/check-paths.ts";
import { currentPathCheck } from "../path-check/path-check-record.ts";
import { explodePlaybackStore, selectExplodeView } from "../playback/playback-store.ts";
import { runGenerateStepsTask } from "../tasks/generate-steps-task.ts";
import { runPathCheckTask } from "../tasks/path-check-task.ts";

import { ExplodeStepRow } from "./step-row.tsx";

/**
 * The context is worked out from more than one store, while currentTransformContext takes no
 * argument that would show this. Both stores are therefore subscribed to with the same selector,
 * and one of the two results is returned.
 */
function useTransformContext(): BodyTransformContext {
  // Called for its subscription alone, so the result is dropped. Without it, a change in the items
  // store alone would not redraw the panel.
  useSelected(itemsStore, () => currentTransformContext());
  return useSelected(documentStore, () => currentTransformContext());
}

/**
 * The selection is read at the click, not during render, so the panel needs no subscription to it.
 * An empty selection adds no step and gives a warning instead.
 */
function addSelected(): void {
  const components = selectedComponentRefs();
  if (components.length > 0) addExplodeStep(components);
  else notify("Select a part of a component first.", "warning");
}

/** Where exploded views are made. */
export function ExplodedViewPanel(): ReactNode {
  const context = useTransformContext();
  const { explodeViews: views, assembly } = context.assemblyDocument;
  const viewId = useSelected(explodePlaybackStore, (player) => player.viewId);
  const { task, checks, notes } = useSelected(explodeUiStore, (state) => state);
  // Undefined while no view is shown, and also when the id in the player matches no view of this
  // document. Everything below has to cope with both.
  const view = views.find(({ id }) => id === viewId);
  // A view that was never checked has no entry in checks. The record goes through currentPathCheck
  // together with the present view and context, so a stored result is not shown merely because it
  // exists.
  const check = view && currentPathCheck(checks[view.id], view, context);
  const firstClicks = useFirstClicks();
  // Runs once on mount, so the panel opens unfolded even if it was collapsed before.
  useEffect(() => setPanelCollapsed("explode", false), []);
  useEffect(() => {
    // Only when the views change: whoever spreads the parts, or puts them together, doesn't want one in between.
    const { viewId: shown, autoAmount } = explodePlaybackStore.getState();
    // Undefined for a document without views, in which case the player is left as it is.
    const [first] = views;
    // With no view shown, an amount other than 0 means the parts are being spread without a view,
    // and selecting one would interrupt that.
    if (first && shown === null && autoAmount === 0) selectExplodeView(first.id);
  }, [views]);

  const close = (
    <IconButton
      icon={X}
      label="Close Exploded View"
      tip="Close"
      data-lock-free=""
      onClick={() => setExplodePanelOpen(false)}
    />
  );
  // Covers the missing view as well as the view without steps. The branch that draws the steps
  // relies on this: where isEmpty is false, TypeScript knows that view is defined.
  const isEmpty = !view || view.steps.length === 0;
  // Only one task can be started at a time from here, as both task buttons are disabled while one
  // is set. Generating works without a view, but checking needs at least one step. Notes are keyed
  // by their own text, so two equal notes would collide.
  return (
    <DockPanel
      panelId="explode"
      title="Exploded View"
      actions={close}
      data-explode-panel=""
      data-roomy=""
      onClickCapture={firstClicks}
    >
      <div className={rightStackClasses.bar} data-tight="">
        <Button
          size="small"
          variant="primary"
          icon={<Wand size={13} />}
          disabled={task !== null}
          onClick={runGenerateStepsTask}
        >
          Generate steps
        </Button>
        <Button size="small" disabled={task !== null || isEmpty} onClick={runPathCheckTask}>
          Check paths
        </Button>
        <Button size="small" onClick={addSelected}>
          Add step
        </Button>
      </div>
      <div className={rightStackClasses.body}>
        <div className={rightStackClasses.stack} data-tight="">
          <ViewLine views={views} view={view} />
          {view && <SpreadLine view={view} />}
          {task && <TaskLine task={task} />}
          {check && <CheckLines check={check} />}
          {currentNotes(notes, view).map((note) => (
            <Callout key={note} tone="warning">
              {note}
            </Callout>
          ))}
        </div>
        {isEmpty ? (
          <p className={rightStackClasses.empty}>
            {assembly.components.length < 2 ? "Make components first" : "No steps yet"}
          </p>
        ) : (
          <Steps view={view} context={context} check={check} />
        )}
      </div>
    </DockPanel>
  );
}

interface ShownView {
  readonly view: ExplodeView | undefined;
}

/**
 * Trails count as shown unless the view says false, so a view without the field has them on. The
 * button follows the same rule: undefined turns to false at the first click, and false to true at
 * the next. A view with an empty name is listed by its id.
 */
const ViewLine = ({ views, view }: ShownView & { readonly views: readonly ExplodeView[] }): ReactNode => (
  <div className={rightStackClasses.line}>
    <Select
      aria-label="Exploded view"
      wrapClassName={rightStackClasses.wide}
      value={view?.id ?? ""}
      options={views.map(({ id, name }) => ({ value: id, label: name || id }))}
      onChange={({ target }) => selectExplodeView(target.value)}
    />
    <IconButton icon={Plus} label="New exploded view" onClick={createNextExplodeView} />
    <IconButton
      icon={Route}
      label="Trail lines"
      pressed={view !== undefined && view.trails !== false}
      disabled={!view}
      onClick={() => changeShownView({ trails: view?.trails === false })}
    />
    <IconButton icon={Trash2} label="Delete this exploded view" disabled={!view} onClick={deleteShownView} />
  </div>
);

/**
 * The view stores a fraction and the field shows whole percent: 0.254 appears as 25, and
 * committing 25 writes 0.25. A view without auto shows 0. The clamp keeps the stored amount within
 * 0 to 1 whatever number the field hands over.
 */
const SpreadLine = ({ view }: { readonly view: ExplodeView }): ReactNode => (
  <div className={rightStackClasses.line}>
    <Tooltip content="Spreads all parts apart before the first step" contents>
      <span className={rightStackClasses.rowName}>Auto spread</span>
    </Tooltip>
    <ToolNumberInput
      aria-label="Automatic spread"
      unit="%"
      min={0}
      max={100}
      value={Math.round(100 * (view.auto?.amount ?? 0))}
      onCommit={(percent) => changeShownView({ auto: { amount: clamp(percent / 100, 0, 1) } })}
    />
  </div>
);

const TaskLine = ({ task }: { readonly task: ExplodeTask }): ReactNode => (
  <div className={rightStackClasses.line} data-explode-task={task.kind}>
    <span>{task.label}</span>
    <ProgressBar value={task.progress} ariaLabel={task.label} />
    <Button size="small" variant="quiet" data-lock-free="" onClick={() => task.cancel()}>
      Cancel
    </Button>
  </div>
);

/**
 * A check that did not finish is not ok either, so the success line appears only after a complete
 * one. With no violations in such a result, nothing is drawn.
 */
function CheckLines({ check: { ok, violations } }: { readonly check: PathCheckResult }): ReactNode {
  if (!ok) {
    return violations.map(({ message }) => (
      <div key={message} data-explode-check="blocked">
        <Callout>{message}</Callout>
      </div>
    ));
  }
  return (
    <div className={rightStackClasses.line} role="status" data-explode-check="ok">
      <CircleCheck size={14} data-state-tone="success" />
      Every part leaves freely
    </div>
  );
}

interface StepsProps {
  readonly view: ExplodeView;
  readonly context: BodyTransformContext;
  readonly check: PathCheckResult | undefined;
}

/**
 * All rows share one scene, in which they look up the names of their parts. A row names the first
 * part its step runs into, even if there are more. Violations of the automatic spread carry step
 * −1 and so mark no row.
 */
function Steps({ view, context, check }: StepsProps): ReactNode {
  const selected = useSelected(explodePlaybackStore, ({ selectedStep }) => selectedStep);
  // Not with every frame that plays.
  const running = useSelected(explodePlaybackStore, ({ position }) => Math.floor(position - stepOffset(view)));
  const scene = explodeSceneFor(context);
  return (
    <>
      <h3 className={rightStackClasses.section}>Steps</h3>
      {view.steps.map((step, index) => (
        <ExplodeStepRow
          key={step.id}
          view={view}
          step={step}
          index={index}
          scene={scene}
          selected={index === selected}
          active={index === running}
          blockedBy={check?.violations.find((violation) => violation.step === index)?.otherName}
        />
      ))}
    </>
  );
}
