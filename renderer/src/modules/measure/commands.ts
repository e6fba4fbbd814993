/*
 * Offers the commands that switch measuring on, pin the current measurement and pick points.
 * Whether measuring is on lives in the document's view state, while the point mode, the picked
 * points and the pins go through `measureStore`, so the commands read from both.
 */
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { measureStore } from "./measure-store.ts";
import { currentMeasureRefs } from "./measurement/measure-ref.ts";

/**
 * Reads the picked points anew at each call, so availability and pinning both go by the current
 * ones.
 */
const currentRefs = ({ selection }: DocumentState) => currentMeasureRefs(selection, measureStore.getState().points);

export const MEASURE_COMMAND: Command = {
  id: "modes.measure",
  label: "Measure",
  group: "modes",
  keywords: ["distance", "dimension"],
  checked: ({ viewState }) => viewState.measureEnabled,
  availability: ({ viewState }) => ({ enabled: true, recommended: viewState.measureEnabled }),
  run: (state) => state.setMeasureEnabled(!state.viewState.measureEnabled),
};

export const MEASURE_TOOL_COMMANDS: readonly Command[] = [
  {
    id: "modes.measurePin",
    label: "Pin measurement",
    group: "modes",
    keywords: ["measure", "keep", "dimension", "pin"],
    adaptive: false,
    availability(state) {
      // Comes before the look at the references, so with Measure off this reason is given even
      // when something is selected.
      if (!state.viewState.measureEnabled) return { enabled: false, reason: "Turn Measure on first." };
      if (currentRefs(state).length > 0) return ENABLED;
      return { enabled: false, reason: "Select something to measure, or pick points." };
    },
    run: (state) => measureStore.getState().pin(currentRefs(state)),
  },
  {
    id: "modes.measurePoints",
    label: "Measure points",
    group: "modes",
    keywords: ["point to point", "distance", "measure", "vertex", "centre"],
    adaptive: false,
    checked: () => measureStore.getState().pointMode,
    availability: () => ({ enabled: true, recommended: measureStore.getState().pointMode }),
    run(state) {
      const { pointMode, setPointMode } = measureStore.getState();
      // Measuring is switched on whichever way the point mode goes. The mode was read before this
      // call, so it is the earlier value that gets flipped.
      state.setMeasureEnabled(true);
      setPointMode(!pointMode);
    },
  },
];
