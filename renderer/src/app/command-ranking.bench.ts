/*
 * Measures how long it takes to set a selection and rank the commands for it, in a document with
 * many bodies. The model is built once by the real kernel; then each kind of selection is timed
 * over several runs and its median reported against the length of a frame.
 */
import { expect, test } from "vitest";

import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { contextualCommands } from "#store/commands/contextual-commands.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { measure } from "#test/support/bench/measure.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { circles, extrudeStep, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";

import { CORE_MODULES } from "./core-modules.ts";

const BODIES = 200;
/**
 * About one frame at 60 Hz.
 */
const FRAME_MS = 16;
const RUNS = 21;

/** Blocks with a bore. */
const STEPS = Array.from({ length: BODIES }, (_, n) => {
  // Places the blocks in rows of 20. Number 23 gets x = 3 * 10 = 30 and y = 1 * 10 = 10. Blocks 8
  // wide at a distance of 10 don't touch, so each stays a body of its own.
  const [x, y] = [(n % 20) * 10, Math.floor(n / 20) * 10];
  return [
    sketchStep(`s${n}`, together(rectangle([x, y], 8, 8), circles([x + 4, y + 4, 2]))),
    extrudeStep(`e${n}`, `s${n}`),
  ];
}).flat();

test("ranking all commands for a new selection among 200 bodies", async () => {
  installModules(CORE_MODULES);
  const { getState } = documentStore;
  getState().attachKernel(await openModelKernel());
  getState().loadDocument(STEPS);
  // The bodies are read only after the evaluation has settled; before that the list could be
  // incomplete.
  await getState().whenSettled();
  const { bodies } = getState().evaluation;
  expect(bodies).toHaveLength(BODIES);

  const wholes = bodies.map(({ id }): SelectionItem => ({ kind: "body", bodyId: id }));
  // Every run takes another body, so that nothing is known from the run before.
  const selections: Readonly<Record<string, (n: number) => readonly SelectionItem[]>> = {
    "a body": (n) => wholes.slice(n, n + 1),
    "a face": (n) => [{ kind: "face", bodyId: `body:e${n}`, faceKey: `e${n}:end:0` }],
    "an edge": (n) => [{ kind: "edge", bodyId: `body:e${n}`, edgeKey: bodies[n]?.edges[0]?.key ?? "" }],
    "a profile": (n) => [{ kind: "sketchProfile", featureId: `s${n}` }],
    "all bodies but one": (n) => wholes.toSpliced(n, 1),
  };
  for (const [what, selectionOf] of Object.entries(selections)) {
    // Counts down from 200, so the first run takes body 199. The index stays valid for up to 200
    // runs.
    let n = BODIES;
    const { median } = measure(() => {
      n -= 1;
      getState().setSelection(selectionOf(n));
      return contextualCommands(getState());
    }, RUNS);
    // The last selection is still set. This fails for an empty ranking too, so a fast median can't
    // come from having found nothing.
    expect(contextualCommands(getState())[0]?.availability(getState()).recommended).toBe(true);
    reportAgainstYardstick(`ranking the commands for ${what}`, median, FRAME_MS);
  }
});
