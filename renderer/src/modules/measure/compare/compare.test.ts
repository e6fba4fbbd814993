/*
 * Tests the panel's actions, its heat overlay and the stored "meshDeviation" check against a real
 * kernel. The document holds a plain plate and a reference mesh of the same plate with a bore, so
 * the two disagree until the drill step is added. The helpers read the compare store and the
 * overlay, and since runs and painting end later, the tests wait for a status or a number of
 * triangles.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";

import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { addCheck } from "#store/checks/edit-checks.ts";
import { runCheck } from "#store/checks/run-checks.ts";
import { drilledPlate, soupMesh } from "#test/support/files/sample-meshes.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ask, kernel, openSteps, state } from "#test/support/program/measured-document.ts";

import { cancelCompare, chooseCompared, openCompare, runCompare, setCompareTolerance } from "./compare-actions.ts";
import { compareMeshStore, isCompareStale } from "./compare-store.ts";
import { compareHeatOverlay } from "./heat/heat-overlay.ts";

// Above the 100 seconds that the waits inside may take, so that a failing wait can report its own
// expectation first.
vi.setConfig({ testTimeout: 120_000 });

const PLATE = "body:plate";
/**
 * 20 mm square, 2 mm thick, with a bore of radius 0.5 in the middle: the outline, distance and
 * circle of the steps below.
 */
const shape = soupMesh(drilledPlate(20, 2, 0.5));
const DOWNLOAD: ReferenceMesh = {
  ...shape,
  normals: new Float32Array(shape.positions.length),
  id: "download",
  name: "Download",
  fileName: "download.stl",
  min: [-10, -10, 0],
  max: [10, 10, 2],
  transform: { dx: 0, dy: 0, dz: 0 },
  hidden: false,
};
const STEPS = [
  sketchStep("outline", rectangle([-10, -10], 20, 20), onXY()),
  extrudeStep("plate", "outline", { distance: 2 }),
  sketchStep("bore", circles([0, 0, 0.5]), onXY()),
];
/**
 * Left out of STEPS, so that each test begins with the bore missing from the body.
 */
const DRILL = extrudeStep("drill", "bore", { operation: "cut", targetBodyId: PLATE });

const compared = () => compareMeshStore.getState();
const isStale = () => isCompareStale(compared(), state());
const untilReady = () => vi.waitFor(() => expect(compared().status).toBe("ready"), 100_000);

async function drill(): Promise<void> {
  state().addFeature(DRILL);
  await state().whenSettled();
}

function overlay(hiddenBodyIds: readonly string[] = []) {
  const bodies = [...state().evaluation.bodies, ...state().referenceMeshes.map(meshBodyOf)];
  return compareHeatOverlay.batches({ bodies, transforms: null, hiddenBodyIds, isolatedBodyIds: null });
}
const heat = (hiddenBodyIds?: readonly string[]) => overlay(hiddenBodyIds).surface;

/**
 * Nine numbers make a triangle: three corners with three coordinates each. Batches that have a
 * kind aren't counted.
 */
const paintedTriangles = (): number =>
  heat().reduce((sum, batch) => sum + (batch.kind === undefined ? batch.positions.length / 9 : 0), 0);

/**
 * Indices come three to a triangle. A heat mesh that is missing makes the sum NaN, which no count
 * equals, so the wait fails instead of passing at zero.
 */
async function untilPainted(...which: readonly ("bodyHeatMesh" | "meshHeatMesh")[]): Promise<void> {
  const triangles = which.reduce((sum, key) => sum + (compared().result?.[key]?.indices.length ?? NaN) / 3, 0);
  await vi.waitFor(() => expect(paintedTriangles()).toBe(triangles), 100_000);
}

/** Whatever the light makes of it. */
const showsRed = (): boolean =>
  heat().some(
    (batch) =>
      batch.kind === undefined && batch.colors.some((red, at, all) => at % 4 === 0 && red > 5 * (all[at + 1] ?? 1)),
  );

beforeEach(() => openSteps(STEPS, { referenceMeshes: [DOWNLOAD] }));

describe("Compare with Mesh", () => {
  it("shows a forgotten hole in red until it is drilled", async () => {
    state().setSelection([{ kind: "mesh", meshId: "download" }]);
    openCompare();
    await untilReady();
    await untilPainted("bodyHeatMesh");
    expect(state().selection).toEqual([]);
    // Halfway down, the bore's wall is 1 mm from either face of the undrilled plate, far beyond
    // the tolerance of 0.2.
    expect([compared().result?.pass, isStale(), showsRed()]).toEqual([false, false, true]);
    // Asked twice with nothing changed, the overlay hands out the very same array.
    expect(heat()).toBe(heat());
    expect(overlay().seeThroughBodyIds).toEqual(["mesh:download"]);
    expect(heat([PLATE])).toEqual([]);

    compareMeshStore.setState({ heat: "both" });
    state().addFeature(DRILL);
    // Asked for before the rebuild has ended.
    const run = runCompare();
    await state().whenSettled();
    // The earlier result is still in the store, but the rebuilt plate has another mesh. The new
    // run was waiting for the same rebuild and hasn't replaced it yet.
    expect(isStale()).toBe(true);
    await run;
    await untilPainted("bodyHeatMesh", "meshHeatMesh");
    expect(compared().computedFor?.bodyMesh).toBe(findBody(state().evaluation, PLATE)?.mesh);
    expect([compared().result?.pass, isStale(), showsRed()]).toEqual([true, false, false]);

    state().renameReferenceMesh("download", "Original");
    // A new name leaves the placed mesh the same object, while a move makes another one.
    expect(isStale()).toBe(false);
    state().moveReferenceMesh("download", { dx: 1, dy: 0, dz: 0 });
    expect(isStale()).toBe(true);
    // Although heat is still "both", only the body keeps its colours after the move.
    await untilPainted("bodyHeatMesh");
    state().moveReferenceMesh("download", DOWNLOAD.transform);
    await runCompare();
    expect(isStale()).toBe(false);

    setCompareTolerance(0.001);
    cancelCompare();
    // Cancelling keeps the pass that was computed at 0.2. It is stale because the tolerance is
    // 0.001 by now.
    expect([compared().status, compared().result?.pass, isStale()]).toEqual(["idle", true, true]);
  });

  it("keeps only the last of several runs, and nothing for another document", async () => {
    openCompare();
    // Both calls start a run before the one from openCompare can end, so three overlap and only
    // the last may store its result.
    setCompareTolerance(0.1);
    setCompareTolerance(1);
    await untilReady();
    expect(compared().result).toMatchObject({ tolerance: 1, pass: true });
    // The id isn't null, so a run does start and fails when it looks for the body. The earlier
    // result went with the new choice.
    chooseCompared({ bodyId: "body:gone" });
    await vi.waitFor(() =>
      expect(compared()).toMatchObject({ error: "Choose a body and a reference mesh.", result: null }),
    );
    await openSteps(STEPS);
    expect(compared()).toMatchObject({ open: false, status: "idle", bodyId: null, meshId: null });
  });
});

const lastResult = async () => (await ask("checks.list")).checks[0].lastResult;
const comesTo = (result: object) => vi.waitFor(async () => expect(await lastResult()).toMatchObject(result), 100_000);

describe("the stored check", () => {
  it("ends its pass when the mesh is moved or deleted", async () => {
    await drill();
    addCheck("meshDeviation", { bodyId: PLATE, meshId: "mesh:download", max: 0.2 });
    await comesTo({ status: "pass" });
    state().moveReferenceMesh("download", { dx: 0, dy: 0, dz: 0.5 });
    // The move takes the old pass away at once; the new verdict comes later.
    expect(await lastResult()).toBeUndefined();
    // Lifted by 0.5 mm, both faces of the mesh are that far from those of the plate.
    await comesTo({ status: "fail", message: expect.stringMatching(/^Off by up to 0.5 mm .* — allowed 0.2 mm$/u) });
    state().moveReferenceMesh("download", DOWNLOAD.transform);
    await comesTo({ status: "pass" });
    state().removeReferenceMesh("download");
    await comesTo({ status: "error", message: "The reference mesh is not in the document any more." });
  });

  it("answers runs that ask at the same time", async () => {
    // The plate isn't drilled here, so both runs have to fail on the deviation. Neither may cancel
    // the other, as a new run in the panel does.
    const check = addCheck("meshDeviation", { bodyId: PLATE, meshId: "download", max: 0.2 });
    const context = { ...state(), kernel, bodyName: String, cancelled: () => false, budgetMs: 5000 };
    const results = await Promise.all([runCheck(check, context), runCheck(check, context)]);
    expect(results.map((result) => result.state)).toEqual(["fail", "fail"]);
  });
});
