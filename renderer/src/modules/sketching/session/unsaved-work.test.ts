/*
 * Checks that a sketch still open is not lost: saving writes it as finishing would, the recovery
 * copy brings it back, and a solver that fails leaves it usable. Each test starts with a new
 * project and a plate drawn in an open sketch on the YZ plane. The document store is shared, while
 * the host and the file store are made anew, so a second `openWindow` on the same host stands for
 * a restart. Timers are faked, and autosave and solver timeouts pass only when a test moves the
 * clock.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { answerMessages } from "#foundation/sketch-solver/answer-messages.ts";
import type { SolverMessage } from "#foundation/sketch-solver/worker-messages.ts";
import { createProjectFileStore } from "#interface/project-file/project-file-store.ts";
import { shellUiCoreModule } from "#interface/shell-ui/core-module.ts";
import { SolverWorkerClient } from "#kernel/client/solver-worker-client.ts";
import { documentStore } from "#store/document/document-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { ScriptedHost } from "#test/support/program/scripted-host.ts";
import { draw, drawPlate, model, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { click, typed } from "#test/support/sketch/tool-events.ts";

withSketching(commandsModule, shellUiCoreModule);

let host: ScriptedHost;
let file: ReturnType<typeof createProjectFileStore>["getState"];
let stopAutosave: (() => void) | undefined;

/** Also after a crash: only what the host keeps has survived. */
function openWindow(): void {
  // The autosave of the window before has to end first, or two file stores would watch the same
  // document.
  stopAutosave?.();
  file = createProjectFileStore(documentStore, () => host).getState;
  file().newProject("Untitled", { keepHome: true });
  stopAutosave = file().startAutosave();
}

/**
 * Reads back what was written to the host's disk, so the tests compare the file and not the state
 * in memory.
 */
const saved = () => parseProjectFile(host.disk.get("/parts/new.orvk") ?? "").features;
/**
 * Not awaited here: the caller decides whether to wait for the solver. The typed diameter of 4
 * ends up as a radius of 2.
 */
const drawHole = () => draw("circle", click([9, 9]), typed("diameter", 4));

beforeEach(async () => {
  // One empty solve before the clock is faked, so that whatever the solver does on first use runs
  // on real timers.
  await sketchSolver.solve({ sketch: { entities: [], constraints: [], dimensions: [] } });
  // Only the listed functions are faked; promises still settle by themselves.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  host = new ScriptedHost();
  openWindow();
  sketching().begin({ plane: "YZ" });
  await drawPlate();
});
afterEach(() => {
  stopAutosave?.();
  vi.useRealTimers();
});

it("is saved as it would be finished, and stays open", async () => {
  expect(file().dirty).toBe(true);
  await file().save();
  expect([file().dirty, saved()]).toMatchObject([false, [{ name: "Sketch 1", dimensions: { length: 2 } }]]);
  await drawHole();
  expect(file().dirty).toBe(true);
  await file().save();
  await sketching().finish();
  // There is no second save after `finish`, so equality means that the file already held the
  // finished form.
  expect(saved()).toEqual(model().features);
});

it("is saved with its first hole open in what was extruded of it", async () => {
  const { featureId } = session();
  await sketching().finish();
  model().addFeature(extrudeStep("e", featureId));
  sketching().begin({ featureId });
  await drawHole();
  await file().save();
  // The sketch is still open at this point, yet the extrusion in the file already names the
  // plate's outline of four lines as its region.
  expect(saved()[1]).toMatchObject({ profile: { regions: ["l1+l2+l3+l4"] } });
  await sketching().finish();
  expect(saved()).toEqual(model().features);
});

it("is saved with what is still being solved", async () => {
  // Left running on purpose, so that the save is asked for while the hole is still being solved.
  const drawing = drawHole();
  await file().save();
  expect([file().dirty, saved()]).toMatchObject([false, [{ entities: session().sketch.entities }]]);
  await drawing;
  expect(session().sketch.entities).toContainEqual(expect.objectContaining({ kind: "circle", radius: 2 }));
  // Still not dirty once the drawing has ended: the file already had the circle.
  expect(file().dirty).toBe(false);
});

it("counts an empty sketch as unsaved when the file still holds what was undone", async () => {
  // The file now holds the plate, which the undo then takes out of the open sketch. Empty alone
  // must not pass for saved.
  await file().save();
  model().undo();
  await sketching().whenIdle();
  expect(file().dirty).toBe(true);
});

it("comes back from the recovery copy", async () => {
  await drawHole();
  const { entities } = session().sketch;
  // Moves the faked clock far enough for autosave to write its copy; the next line lets the
  // pending reactions run.
  await vi.advanceTimersByTimeAsync(2000);
  await everybodyReacted();
  openWindow();
  // The new window starts with neither session nor features, so what is found below can only come
  // from the recovery copy.
  expect([sketching().session, model().features]).toEqual([null, []]);
  await file().checkRecovery();
  await file().restoreRecovery();
  expect(model().features).toMatchObject([{ plane: { plane: "YZ" }, entities }]);
});

/**
 * Stands in for a worker by answering with the test solver on the same thread and sending replies
 * as message events. A killed one swallows its messages, which leaves the request open until an
 * error or the timeout ends it.
 */
class SolvingWorker extends EventTarget {
  isKilled = false;
  readonly #receive = answerMessages(sketchSolver, (data) => this.dispatchEvent(new MessageEvent("message", { data })));
  terminate(): void {}
  postMessage(message: SolverMessage): void {
    if (!this.isKilled) this.#receive(message);
  }
}

// The two ways to lose a solver: the worker reports an error, or the faked clock runs 20 seconds
// without an answer.
it.each<[string, (worker: SolvingWorker) => unknown]>([
  ["Sketch solver worker crashed", (worker) => worker.dispatchEvent(new Event("error"))],
  ["Sketch solver did not answer", () => vi.advanceTimersByTime(20_000)],
])("outlives its solver: %s", async (reason, notice) => {
  const killed = Object.assign(new SolvingWorker(), { isKilled: true });
  // The first worker asked for is the killed one. The list is empty after that, so the next
  // request for a worker gets one that answers.
  const workers = [killed];
  setSketchSolverFactory(() => new SolverWorkerClient(() => workers.pop() ?? new SolvingWorker()));
  const { sketch } = session();
  const drawing = drawHole();
  await everybodyReacted();
  // Makes sure the request is really waiting before the solver is lost.
  expect(session().solving).toBe(true);
  notice(killed);
  await drawing;
  // The sketch is the one from before the hole, and the failure is told as a problem.
  expect(session()).toMatchObject({
    sketch,
    solving: false,
    problem: { message: `The sketch solver is not available: ${reason}` },
  });
  // The centre is still placed.
  await sketching().dispatch(typed("diameter", 4));
  // The refused edit left the circle tool as it was, so the diameter alone completes the hole. The
  // two degrees of freedom are those of its centre, which may still move both ways in the plane.
  expect(session()).toMatchObject({ problem: null, dof: 2 });
});
