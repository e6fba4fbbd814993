/*
 * Puts the exploded view tools into the command list, with the conditions under which they can
 * run. Small checks answer either enabled or a refusal with a reason, and `allOf` joins them. The
 * commands keep no state: they read the document state they are given or the UI and playback
 * stores, then hand over to the panel, the playback or a background task. Step generation and the
 * path check share one task slot in `explodeUiStore`, so both wait until it is empty.
 */
import { phaseCount } from "#foundation/model/explode/explode-view.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Availability, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { selectedBodyIds } from "#store/tools/selected-references.ts";

import { addExplodeStep, openExplodePanel, selectedComponentRefs } from "./edits/view-actions.ts";
import { isExplodePanelOpen, setExplodePanelOpen } from "./explode-panel-slice.ts";
import { explodeUiStore } from "./explode-ui-store.ts";
import { currentExplodeView, explodePlaybackStore, setExplodePlaying } from "./playback/playback-store.ts";
import { runGenerateStepsTask } from "./tasks/generate-steps-task.ts";
import { runPathCheckTask } from "./tasks/path-check-task.ts";

/**
 * Counts evaluated bodies, not components, so two loose bodies are enough.
 */
const hasSeveralBodies = ({ evaluation }: DocumentState): Availability =>
  availableIf(evaluation.bodies.length >= 2, "An exploded view needs at least two bodies.");

/**
 * Needs a current view first, then at least one phase in it, so the reason names the step that
 * comes next for the user.
 */
function hasPhases(): Availability {
  const view = currentExplodeView();
  if (!view) return { enabled: false, reason: "Show an exploded view first (Exploded View)." };
  return availableIf(phaseCount(view) > 0, "The view has no steps yet.");
}

/**
 * Looks at the slot, not at the kind of task, so an export that fills it blocks these commands
 * too.
 */
const isIdle = (): Availability =>
  availableIf(explodeUiStore.getState().task === null, "Generate steps or a path check is running.");

/** The first that refuses. */
const allOf = (...answers: readonly (Availability | null)[]): Availability =>
  answers.find((answer) => answer?.enabled === false) ?? ENABLED;

export const EXPLODE_COMMANDS: readonly Command[] = [
  {
    id: "explode.views",
    label: "Exploded View",
    group: "view",
    separatorBefore: true,
    effect: "document",
    panel: "explode",
    when: { states: ["idle", "selection"] },
    keywords: ["explode", "exploded view", "assembly instructions", "disassembly", "steps", "build guide"],
    checked: isExplodePanelOpen,
    availability: hasSeveralBodies,
    // A toggle: the same test drives the check mark, so a checked command closes the panel.
    run(state) {
      if (isExplodePanelOpen(state)) setExplodePanelOpen(false);
      else openExplodePanel();
    },
  },
  {
    id: "explode.addStep",
    label: "Add Explode Step",
    group: "view",
    effect: "document",
    when: { states: ["selection"], selectionKinds: ["body"] },
    keywords: ["explode step", "exploded view", "move apart", "instructions"],
    // The order decides which reason is read. With nothing selected both checks refuse, and
    // "Select a part first." wins because it comes first.
    availability: (state) =>
      allOf(
        availableIf(selectedBodyIds(state.selection).length > 0, "Select a part first."),
        availableIf(
          selectedComponentRefs(state).length > 0,
          "Make the part a component first (Make Component): steps move components.",
        ),
      ),
    // The references are worked out again from the state at the time of the run, by the same
    // function that the availability check used.
    run(state) {
      openExplodePanel();
      addExplodeStep(selectedComponentRefs(state));
    },
  },
  {
    id: "explode.auto",
    label: "Explode",
    group: "view",
    effect: "view",
    adaptive: false,
    keywords: ["explode", "spread", "pull apart", "exploded", "auto explode"],
    // Stays checked while the model is spread, even with the slider hidden: closed at an amount of
    // 0.4 still counts, closed at 0 doesn't.
    checked: () => explodeUiStore.getState().sliderOpen || explodePlaybackStore.getState().autoAmount > 0,
    availability: hasSeveralBodies,
    // Changes just the slider's visibility; the spread amount is left as it is.
    run: () => explodeUiStore.setState(({ sliderOpen }) => ({ sliderOpen: !sliderOpen })),
  },
  {
    id: "explode.generateSteps",
    label: "Generate Explode Steps",
    group: "tools",
    adaptive: false,
    when: { states: ["idle"] },
    keywords: ["disassembly order", "explode steps", "sequence", "blocking", "instructions"],
    // A kernel problem is reported before a busy slot, and that before too few components. Steps
    // move components, hence the count differs from the body count used for the panel.
    availability: (state) =>
      allOf(
        kernelUnavailable(state),
        isIdle(),
        availableIf(
          state.assemblyDocument.assembly.components.length >= 2,
          "Make at least two components first (Make Component): steps move components.",
        ),
      ),
    run() {
      openExplodePanel();
      runGenerateStepsTask();
    },
  },
  {
    id: "explode.play",
    label: "Play Explode",
    group: "view",
    effect: "view",
    adaptive: false,
    keywords: ["play", "pause", "animate explode"],
    checked: () => explodePlaybackStore.getState().playing,
    availability: hasPhases,
    // Reads the store when run, so it flips the current state and not the one at registration.
    run: () => setExplodePlaying(!explodePlaybackStore.getState().playing),
  },
  {
    id: "explode.check",
    label: "Check Explode Paths",
    group: "tools",
    effect: "view",
    adaptive: false,
    keywords: ["interference", "collision", "path", "blocked", "explode check"],
    // `hasPhases` stands before `isIdle`, so without a view the user is told to show one even
    // while a task runs.
    availability: (state) => allOf(kernelUnavailable(state), hasPhases(), isIdle()),
    run() {
      openExplodePanel();
      runPathCheckTask();
    },
  },
];
