/*
 * Offers feature recognition as a tool for a selected body. The availability check and the run
 * resolve the selection through the same function, so the body that a run starts on is the one
 * that the command was enabled for.
 */
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";

import { recognitionSlice } from "./recognition-slice.ts";
import { recognitionTarget } from "./target.ts";

export const recognizeCommand: Command = {
  id: "tools.recognizeFeatures",
  label: "Recognize Features",
  group: "tools",
  keywords: [
    "feature recognition",
    "imported",
    "editable",
    "parametric",
    "remix",
    "step",
    "holes",
    "fillets",
    "rebuild history",
  ],
  when: { states: ["selection"], selectionKinds: ["body"] },
  availability(state) {
    const target = recognitionTarget(state);
    return (
      kernelUnavailable(state) ??
      ("reason" in target ? { enabled: false, ...target } : { enabled: true, recommended: true, priority: 5 })
    );
  },
  run(state) {
    const target = recognitionTarget(state);
    // Nothing waits for the promise, so the command returns at once; without a target it does
    // nothing.
    if ("bodyId" in target) void recognitionSlice.of(state).startRecognition(target.bodyId);
  },
};
