// oxlint-disable no-await-in-loop -- there is one document
import { afterEach, describe, expect, it, vi } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { PART, prismSteps, T_STEPS, turnedSteps } from "#test/support/kernel/print-parts.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { blockStep, primitiveStep } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, faceRef, onXY, polygon } from "#test/support/kernel/solid-steps.ts";
import { ask, kernel, openSteps, state } from "#test/support/program/measured-document.ts";
import { near } from "#test/support/values/near.ts";

import type { PrintFinding } from "./analysis/print-finding.ts";
import { printModule } from "./print-module.ts";
import { analyzeNow } from "./store/analysis-runs.ts";
import { ignoreFinding } from "./store/finding-actions.ts";
import { applyOrientation, placeOnPlate, startAutoOrient } from "./store/placing.ts";
import { setPrintMode } from "./store/print-mode.ts";
import { printStore } from "./store/print-store.ts";
import { printabilityClient } from "./worker/client.ts";

// Longer than the 100 s for which eventually polls, so that a state that never comes fails with
// the poll's own message.
vi.setConfig({ testTimeout: 120_000 });
installModules([printModule]);
// Without workers, install doesn't call analyzeInWorkers, and the tests need no worker threads.
printModule.install?.({ kernel, workers: false });

const notices: string[] = [];
// Collects what people would be told. The array is emptied in place after each test, since this
// closure keeps hold of it.
setNotifier((text) => void notices.push(text));

afterEach(() => {
  setPrintMode(false);
  notices.length = 0;
  vi.restoreAllMocks();
});

/**
 * Spread into later steps, which then work on the body that the step called "part" begins.
 */
const CUT = { operation: "cut", targetBodyId: PART } as const;
const JOIN = { operation: "join", targetBodyId: PART } as const;
/**
 * Polls until the value fits, for work that the tests start but can't await.
 */
const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 100_000, interval: 10 });
const findings = async (params = {}): Promise<PrintFinding[]> => (await ask("print.analyze", params)).findings;
const messages = async (params = {}) => (await findings(params)).map(({ message }) => message);

const edges = (select: string) => [{ bodyId: PART, select }];
/**
 * Plain strings must match exactly; patterns serve where the figures depend on the mesh.
 */
const textLike = (text: string | RegExp): unknown => (typeof text === "string" ? text : expect.stringMatching(text));
/**
 * Cubes have edges of 20 mm, so the distance of two in a row is the difference of their x less 20:
 * 0 and 20.2 leave a gap of 0.2 mm.
 */
const cube = (id: string, x: number) => blockStep(id, [x, 0, 0], [x + 20, 20, 20]);
/**
 * The hollow ends at 21, 1 mm above the cube, so that the cut leaves the top open. The floor is as
 * thick as the walls.
 */
const openBox = (wall: number) => [
  cube("part", 0),
  blockStep("hollow", [wall, wall, wall], [20 - wall, 20 - wall, 21], CUT),
];
/**
 * The rim goes out by 3 mm over the given rise: a rise of 3 is a chamfer of 45°, and 3 / tan 46.4°
 * ≈ 2.86 is one of 46.4°.
 */
const disc = (rise: number) => turnedSteps(polygon([0, 0], [12, 0], [15, rise], [15, 8], [0, 8]));
const drilled = (radius: number) => [
  cube("part", 0),
  primitiveStep("hole", "cylinder", { center: [10, 10, 0], radius, height: 20, ...CUT }),
];

/** A cylinder with a hemisphere for a bottom. */
const round = (id: string, radius: number, fields: object) => [
  primitiveStep(id, "sphere", { plane: onXY(20 - radius), center: [0, 0, 20 - radius], radius, ...fields }),
  primitiveStep(`${id}Side`, "cylinder", {
    plane: onXY(20),
    center: [0, 0, 20],
    radius,
    height: 30,
    ...JOIN,
    ...fields,
  }),
];

/**
 * The inner round starts at a height of 20 − (20 − wall) = wall, so the cup is as thick at the
 * bottom as at its side. CUT is spread after JOIN in round, and so the inner cylinder cuts as
 * well.
 */
function cup(wall: number): readonly FeatureRecord[] {
  return [...round("part", 20, {}), ...round("hollow", 20 - wall, CUT)];
}

// The cases come in pairs around a limit: a wall of 0.8 mm, a chamfer of 45°, a gap of 0.3 mm and
// a hole of Ø2 pass, and what is slightly beyond is told. In the row with three cubes, b ends at
// 40 and c starts at 39, which makes 1 × 20 × 20 = 400 mm³ of overlap.
describe("verdicts", () => {
  // oxfmt-ignore
  it.each<[part: string, steps: readonly FeatureRecord[], told: readonly (string | RegExp)[]]>([
    ["a box with walls of 0.8 mm", openBox(0.8), []],
    ["a tube with a wall of 0.8 mm", turnedSteps(polygon([14.2, 0], [15, 0], [15, 30], [14.2, 30])), []],
    ["a disc on a chamfer of 45°", disc(3), []],
    ["a countersink from below", turnedSteps(polygon([4, 0], [15, 0], [15, 8], [2, 8], [2, 2])), []],
    ["bodies 0.3 mm apart", [cube("part", 0), cube("other", 20.3)], []],
    ["a hole of Ø2", drilled(1), []],
    ["a box with walls of 0.78 mm", openBox(0.78), [/^Walls down to 0.78 mm < 0.8 mm on \d+ faces\.$/u]],
    ["a disc on a chamfer of 46.4°", disc(3 / Math.tan((46.4 * Math.PI) / 180)), [/^Overhang 4[67]° > 45°/u, /^Support estimate/u]],
    ["a fin of 0.3 mm on a plate of 200 mm", [blockStep("part", [0, 0, 0], [200, 200, 5]), blockStep("fin", [50, 50, 5], [50.3, 53, 7], JOIN)], ["Walls down to 0.3 mm < 0.8 mm on 2 faces."]],
    ["a hole of Ø1.5", drilled(0.75), ["Hole Ø1.5 mm < 2 mm: may close up when printed."]],
    ["a pin of Ø0.9", [cube("part", 0), primitiveStep("pin", "cylinder", { center: [10, 10, 0], radius: 0.45, height: 25, ...JOIN })], ["Pin Ø0.9 mm < 1 mm: fragile when printed."]],
    ["a gap of 0.2 mm", [cube("b", 0), cube("a", 20.2)], ["Clearance a ↔ b 0.2 mm < 0.3 mm."]],
    ["bodies that touch and overlap", [cube("a", 0), cube("b", 20), cube("c", 39)], ["b and c overlap (400 mm³): printed together they fuse.", "a and b touch (clearance 0 < 0.3 mm)."]],
    ["a long bar in the air", [blockStep("part", [0, 0, 5], [300, 10, 15])], ["300 × 10 × 10 mm does not fit the 256 × 256 × 256 mm build volume.", "Lowest point at Z = 5 mm, not on the plate (slicers drop it to Z = 0)."]],
    ["a step of 0.05 mm", prismSteps(10, [0, 0], [20, 0], [20, 10], [10, 10], [10, 10.05], [0, 10.05]), [/^1 narrow sliver face \(down to 0.05 mm wide\)/u]],
    ["a T", T_STEPS, ["Overhang 90° > 45°, 100 mm² needs support.", "Overhang 90° > 45°, 100 mm² needs support.", "Support estimate ≈ 5 cm³ (125 % of the part): an upper bound from the overhangs down to the plate; over 30 % usually pays to reorient."]],
  ])("on %s", async (_, steps, told) => {
    await openSteps(steps);
    // Compares the whole list, so an extra finding or another order fails too.
    expect(await messages()).toEqual(told.map(textLike));
  });

  it("on what a failing step leaves, and says so", async () => {
    await openSteps([cube("part", 0)]);
    // The rib extrudes a sketch that doesn't exist. The cube before it must still be analysed,
    // with the error listed under the id of the failing step.
    state().addFeature(extrudeStep("rib", "gone"));
    expect(await ask("print.analyze")).toMatchObject({ bodies: [{}], errors: { rib: expect.any(String) } });
  });

  it.each([0.8, 0.78])("on the wall of a round-bottomed cup, %f mm thick", async (wall) => {
    await openSteps(cup(wall));
    const report = await ask("print.analyze");
    // Two digits allow a difference of 0.005 mm, enough to tell 0.78 from 0.8 on a curved wall.
    expect(report.bodies[0].thinWall.minThicknessMm).toBeCloseTo(wall, 2);
    expect(report.findings.some(({ kind }: PrintFinding) => kind === "thinWall")).toBe(wall < 0.8);
  });

  // oxfmt-ignore
  it.each([
    ["an M5 screw", partStep("fastener", { part: "screw", size: "M5", length: 12, thread: "modelled" }), ["overhang"]],
    ["an M3 screw, too fine for filament", partStep("fastener", { part: "screw", size: "M3", length: 12, thread: "modelled" }), ["overhang", "thinWall"]],
    ["a gear whose flanks have a sliver at the foot", partStep("gear", { module: 1, teeth: 40 }), []],
  ])("on the teeth of %s", async (_, step, kinds) => {
    await openSteps([step]);
    const warnings = (await findings()).filter(({ severity }) => severity === "warning");
    // The set keeps each kind once, in the order in which it first appears, however many teeth are
    // concerned.
    expect([...new Set(warnings.map(({ kind }) => kind))]).toEqual(kinds);
  });

  // The plain wall is 4.6 − 3.4 = 1.2 mm. An M8 thread reaches out to a radius of about 4 mm and
  // leaves some 0.6 mm, which is below 0.8. Leaving the teeth out must not hide that.
  it("on the wall of a threaded tube, though not on its teeth", async () => {
    const tube = [
      primitiveStep("part", "cylinder", { radius: 4.6, height: 10 }),
      primitiveStep("bore", "cylinder", { radius: 3.4, height: 10, ...CUT }),
    ];
    await openSteps(tube);
    // The tap refers to a face of the bore, so the tube has to be computed once before the step
    // can be written; then the document is opened again with all three steps.
    const bore = state().evaluation.bodies[0]?.faces.find(({ key }) => key.startsWith("bore"))?.key ?? "";
    const thread = {
      face: faceRef(state().evaluation, PART, bore),
      family: "metric",
      size: "M8",
      length: { kind: "full" },
      fit: "normal",
      modelled: true,
    };
    await openSteps([...tube, stepOf("thread", "tap", thread)]);
    const thin = (await findings()).find(({ kind }) => kind === "thinWall");
    expect(thin?.faceKeys).toContain("part:side");
  });

  it("on a rounded box with a chamfer of 45° below, which also stays as it stands", async () => {
    await openSteps([blockStep("part", [0, 0, 0], [40, 30, 10])]);
    // The upright edges are rounded first, so that the chamfers run around the corners as well.
    await ask("feature.create", { kind: "fillet", params: { edges: edges("|Z"), radius: 6 } });
    await ask("feature.create", { kind: "chamfer", params: { edges: edges("<Z"), distance: 2 } });
    await ask("feature.create", { kind: "chamfer", params: { edges: edges(">Z"), distance: 2 } });
    // Makes sure that all three edits took effect, since a plain box would have no findings
    // either. The 6 faces gain 4 by the rounding and 8 by each chamfer: 6 + 4 + 8 + 8 = 26.
    expect(state().evaluation.bodies[0]?.faces).toHaveLength(26);
    expect(await messages()).toEqual([]);
    expect((await ask("print.orientations", { bodyId: PART }))[0].label).toBe("−Z down (as modelled)");
  });
});

const ON_A_TIP = /^Only an edge or a point touches the plate/u;

describe("what would fall over", () => {
  it("is told of a cube on its edge", async () => {
    // Turned by 45° about an edge that lies on the plate, the cube stays at Z = 0 and its lower
    // sides stay within the 45° limit. So the tip is the one thing to tell, and with SLS not even
    // that.
    const tilt = { bodyId: PART, rx: 45, ry: 0, rz: 0, dx: 0, dy: 0, dz: 0, pivot: [0, 0, 0], copy: false };
    await openSteps([cube("part", 0), stepOf("transform", "tilt", tilt)]);
    expect(await messages()).toEqual([textLike(ON_A_TIP)]);
    expect((await findings({ process: "sls" })).map(({ kind }) => kind)).toEqual(["trappedPowder"]);
  });

  it("is no orientation to print in, though it has no overhang", async () => {
    // A cone that widens by 8 mm over 10 mm leans by about 39°, so it needs no support, but it
    // stands on a point.
    await openSteps(turnedSteps(polygon([0, 0], [8, 10], [8, 12], [2, 12], [2, 20], [0, 20])));
    expect(await messages()).toContainEqual(textLike(ON_A_TIP));
    const { rank } = (await ask("print.orientations", { bodyId: PART, limit: 20 })).find(
      ({ label }: { label: string }) => label.startsWith("−Z down"),
    );
    // Last of the six axis directions; its flat faces point along an axis and add no candidates.
    // The limit of 20 is needed to see past the first three.
    expect(rank).toBe(6);
  });
});

describe("orientations", () => {
  // Upright, 180 / (8 × 30) = 0.75 rounds down to a risk of 0, so the tower counts as safe. Lying
  // down it is 30 mm high, but the hollow then has a ceiling.
  const tower = [blockStep("part", [0, 0, 0], [30, 30, 180]), blockStep("hollow", [2, 2, 2], [28, 28, 181], CUT)];
  // Standing on either end, the H profile has no overhang at a height of 50. Lying 20 mm high, the
  // web hangs in the air, so this attitude is offered only because it is the flattest.
  const beam = [
    blockStep("part", [0, 0, 0], [4, 50, 20]),
    blockStep("web", [4, 0, 9], [36, 50, 11], JOIN),
    blockStep("flange", [36, 0, 0], [40, 50, 20], JOIN),
  ];

  it.each<[part: string, steps: readonly FeatureRecord[], rounded: number, heights: readonly number[]]>([
    [
      "lay a key tag flat, though its round edges then overhang more",
      [blockStep("part", [0, 0, 0], [50, 20, 3])],
      1,
      [3, 3, 20],
    ],
    ["stand a tower upright, and offer to lay it down", tower, 0, [180, 180, 30]],
    ["offer the lowest, though two others overhang less", beam, 0, [50, 50, 20]],
  ])("%s", async (_, steps, rounded, heights) => {
    await openSteps(steps);
    // Rounding both rims by 1 mm leaves the 3 mm edge of the tag a flat of 1 mm. Standing 20 mm
    // high on a foot narrower than 2.5 mm gives a risk of at least 1, as 20 / (8 × 2.5) = 1,
    // whereas lying flat has risk 0.
    if (rounded > 0) {
      await ask("feature.create", {
        kind: "fillet",
        params: { edges: [...edges("<Z"), ...edges(">Z")], radius: rounded },
      });
    }
    const offered = await ask("print.orientations", { bodyId: PART });
    expect(offered.map(({ heightMm }: { heightMm: number }) => heightMm)).toEqual(near(heights, 2));
  });
});

describe("agents", () => {
  it("analyse for a process and material, and see what the user ignores", async () => {
    await openSteps(T_STEPS);
    const powder = await ask("print.analyze", { process: "sls", settings: { minWallMm: 0.5, material: "PETG" } });
    // The minimum hole of 1.5 mm wasn't asked for; it comes with the process, while filament has 2
    // mm above. The T has 4 cm³, so 5.08 g means 1.27 g/cm³.
    expect(powder).toMatchObject({
      settings: { minWallMm: 0.5, minHoleMm: 1.5 },
      totals: { massG: 5.08, cost: 0.11, supportVolumeMm3: 0 },
      findings: [{ id: "trappedPowder:all" }],
    });
    ignoreFinding((await findings())[1]?.id ?? "");
    // Without parameters the analysis is back to the three findings of the T. The field is absent
    // from those that aren't ignored, hence the test with in.
    expect((await findings()).map((finding) => "ignored" in finding)).toEqual([false, true, false]);
  });

  it("lay a body on each of its candidates as the ranking promised", async () => {
    // An odd tilt about an odd pivot, so that no candidate is reached by a simple turn. The best
    // one is still the T on its flat side: 400 mm² of contact and 10 mm high.
    const tilt = stepOf("transform", "tilt", {
      bodyId: PART,
      rx: 20,
      ry: 35,
      rz: 50,
      dx: 3,
      dy: 0,
      dz: 9,
      pivot: [1, 2, 3],
      copy: false,
    });
    await openSteps([...T_STEPS, tilt]);
    const candidates = await ask("print.orientations", { bodyId: PART, limit: 20 });
    expect(candidates[0]).toMatchObject({ overhangAreaMm2: 0, heightMm: 10, contactAreaMm2: 400 });
    for (const { rank, heightMm, overhangAreaMm2 } of candidates) {
      await ask("print.orient", { bodyId: PART, rank });
      const [{ min, size, overhang }] = (await ask("print.analyze")).bodies;
      // The step as stored must put the body on the plate, with the height and overhang that the
      // ranking gave.
      expect([min[2], size[2], overhang.areaMm2]).toEqual(near([0, heightMm, overhangAreaMm2], 2));
      // Each rank has to start from the same tilted body, so the step is taken back and the model
      // settles before the next round.
      state().undo();
      await state().whenSettled();
    }
  });

  // oxfmt-ignore
  it.each([
    ["print.orient", { bodyId: PART, rank: 9 }, "rank 9: there are 6 candidates"],
    ["print.orient", { bodyId: PART, down: [0, 0, 0] }, "down: must not be the zero vector"],
    ["print.orient", { bodyId: PART, rank: 1, down: [0, 0, 1] }, "matches more than one alternative"],
    ["print.orient", { bodyId: PART }, "params.rank: is required"],
    ["print.placeOnPlate", { face: { bodyId: PART, select: "%CYLINDER" } }, "Pick a flat (planar) face"],
    ["export.meshStats", { bodyIds: ["body:none"] }, 'No body "body:none"'],
  ])("are refused %s %j", async (method, params, message) => {
    // The hole gives the cylindrical face that can't be laid down. The flat faces all point along
    // an axis, which is why there are exactly 6 candidates.
    await openSteps(drilled(2));
    expect((await ask(method, params)).message).toContain(message);
  });

  // oxfmt-ignore
  it.each([
    ["printable", {}, "pass", "1 body without errors"],
    ["printable", { process: "sla" }, "fail", expect.stringMatching(/^part: Walls down to 0.3 mm < 0.5 mm \(SLA min. supported wall\) on/u)],
    ["wallThickness", { min: 0.3 }, "pass", "Thinnest sampled wall 0.3 mm (required ≥ 0.3 mm)"],
    ["wallThickness", { min: 1 }, "fail", "Walls down to 0.3 mm — needs ≥ 1 mm"],
    ["buildVolume", { printer: "ender3" }, "pass", "Fits 220 × 220 × 250 mm"],
    ["buildVolume", { size: [30, 19, 30], allowRotated: true }, "fail", "part (20 × 20 × 20 mm) does not fit 30 × 19 × 30 mm"],
  ])("store the check %s %j", async (kind, params, status, message) => {
    // Walls of 0.3 mm meet a required 0.3 mm exactly and must pass. As for the volume, no quarter
    // turn gets a cube of 20 mm past the side of 19 mm.
    await openSteps(openBox(0.3));
    expect((await ask("checks.add", { kind, params })).result).toMatchObject({ status, message });
  });
});

/** How many findings the panel has for the present model, or else what it is doing. */
const shown = () => {
  const { status, report, reportEvaluation } = printStore.getState();
  // A count is given only when the report belongs to the very evaluation that is shown. Polling
  // for a number can therefore not be satisfied by a report on the model before an edit.
  return status === "done" && reportEvaluation === state().evaluation ? report?.findings.length : status;
};

it("warns people and agents alike of a lid that drops into its box", async () => {
  // The lid rests at Z = 20. Laid on the plate, it drops by 20 mm into the box's floor, which is
  // also 2 mm thick: 20 × 20 × 2 = 800 mm³ of overlap.
  const steps = [...openBox(2), blockStep("lid", [0, 0, 20], [20, 20, 22])];
  const warning = "lid and part overlap (800 mm³): printed together they fuse.";
  const lid = "body:lid";

  await openSteps(steps);
  const placed = await ask("print.orient", { bodyId: lid, down: [0, 0, -1] });
  expect(placed.warnings).toEqual({ [placed.featureId]: warning });

  // Opened anew, because the agent's call has already moved the lid. This time the lid goes down
  // as people do it, by a face, and the same sentence arrives as a notice.
  await openSteps(steps);
  const under = state().evaluation.bodies[1]?.faces.find(({ normal }) => normal && normal[2] < -0.9)?.key ?? "";
  placeOnPlate(lid, under);
  await eventually(() => notices).toEqual([warning]);
});

const topFace = (): string => state().evaluation.bodies[0]?.faces.find(({ normal }) => normal?.[2] === 1)?.key ?? "";

/**
 * Gives −1 until the ranking is done or when no candidate points +Z at the plate.
 */
function upsideDown(): number {
  const { orient } = printStore.getState();
  return orient?.status === "done" ? orient.candidates.findIndex(({ down }) => down[2] === 1) : -1;
}

describe("the mode", () => {
  it("follows the model through Auto Orient and undo, also when the ranking is slow", async () => {
    await openSteps(T_STEPS);
    const client = printabilityClient("panel");
    // A gate that the test opens by hand, which holds the ranking back for as long as needed.
    const gate = new EventTarget();
    const held = new Promise((resolve) => gate.addEventListener("open", resolve));
    // Taken before the spy replaces the method, or else the held call would end up in the mock
    // again.
    const orient = client.orient.bind(client);
    vi.spyOn(client, "orient").mockImplementationOnce((...job) => held.then(() => orient(...job)));
    const ranked = startAutoOrient(PART);
    analyzeNow();
    // The analysis has to wait its turn while the ranking is still running.
    expect(printStore.getState()).toMatchObject({ status: "scheduled", orient: { status: "running" } });
    gate.dispatchEvent(new Event("open"));
    await ranked;
    await eventually(shown).toBe(3);
    // The first candidate lays the T flat, where nothing is left to tell; undoing it brings the
    // three findings back.
    applyOrientation(0);
    await eventually(shown).toBe(0);
    state().undo();
    await eventually(shown).toBe(3);
  });

  it("keeps its report for no other project", async () => {
    await openSteps(drilled(1));
    setPrintMode(true);
    await eventually(() => printStore.getState().report).not.toBeNull();
    // Only records the calls, so that the test can wait for the analysis that is under way when
    // the project changes.
    const analysed = vi.spyOn(printabilityClient("panel"), "analyze");
    analyzeNow();
    state().loadDocument([]);
    expect(printStore.getState()).toMatchObject({ report: null, status: "scheduled" });
    // Nor one that was still being made.
    await Promise.allSettled(analysed.mock.results.map(({ value }) => value));
    // By now a late result would have reached the store, so the report that is still null shows
    // that it was dropped.
    await everybodyReacted();
    expect(printStore.getState().report).toBeNull();
  });

  it("measures no more gaps of a model that an edit is replacing", async () => {
    await openSteps([cube("a", 0), cube("b", 20.1), cube("c", 40.2)]);
    const asked: (readonly FeatureRecord[])[] = [];
    const gap = {
      distance: 0.1,
      pointA: [20, 0, 0],
      pointB: [20.1, 0, 0],
      relation: "clear",
      overlapVolume: 0,
    } as const;
    vi.spyOn(kernel, "measureClearance").mockImplementation(async (features, { pairs }) => {
      asked.push(features);
      // Deletes a cube while the first measurement is running. The mock measures one pair at a
      // time and returns the others as skipped, so the caller has to ask again for the rest.
      if (asked.length === 1) state().deleteFeature("c");
      const [pair, ...skipped] = pairs;
      return { pairs: pair ? [{ ...pair, ...gap, ms: 1 }] : [], skipped, ms: 1 };
    });
    setPrintMode(true);
    await eventually(() => printStore.getState().report?.findings).toHaveLength(1);
    // One call with three steps, then one with two: the remaining pairs of the old model are never
    // asked for.
    expect(asked.map(({ length }) => length)).toEqual([3, 2]);
  });

  it("takes up an analysis that a ranking interrupted, and keeps its report through a failure", async () => {
    await openSteps(T_STEPS);
    setPrintMode(true);
    analyzeNow();
    // Comes right after the analysis was requested, which must then be taken up again without
    // another request.
    await startAutoOrient(PART);
    await eventually(shown).toBe(3);
    vi.spyOn(printabilityClient("panel"), "analyze").mockRejectedValueOnce(new Error("The printability worker failed"));
    analyzeNow();
    await eventually(shown).toBe("error");
    // The panel keeps the findings from before the failure, though the status says error.
    expect(printStore.getState().report?.findings).toHaveLength(3);
    analyzeNow();
    await eventually(shown).toBe(3);
  });

  it("waits for no face to place once Auto Orient is started", async () => {
    await openSteps(T_STEPS);
    state().setSelection([{ kind: "body", bodyId: PART }]);
    // With a body selected, the command moves nothing yet and only notes which body waits for a
    // face.
    runCommandIfEnabled("print.placeOnPlate");
    expect(printStore.getState().placePicking).toBe(PART);
    runCommandIfEnabled("print.autoOrient");
    expect(printStore.getState()).toMatchObject({ placePicking: null, orient: { bodyId: PART } });
  });

  it("lays a body on the plate as an edit leaves it that is still being computed", async () => {
    // Wrapped in functions, so that the face and the candidate are looked up only when place is
    // called, after the edit has begun.
    for (const place of [() => placeOnPlate(PART, topFace()), () => applyOrientation(upsideDown())]) {
      await openSteps([cube("part", 0)]);
      await startAutoOrient(PART);
      // Not awaited: the body shown is still 20 mm high when it is placed. Values taken from it
      // would turn the body about Z = 10, and the new one of 50 mm would reach down to −30.
      state().editFeatureParams("part", { height: 50 });
      place();
      await eventually(() => state().features).toHaveLength(2);
      await state().whenSettled();
      expect(state().evaluation.bodies[0]).toMatchObject({ min: near([0, 0, 0], 3), max: near([20, 20, 50], 3) });
    }
  });

  it("lays a body on the slanted face that is clicked or tapped, and only once", async () => {
    await openSteps(prismSteps(10, [0, 0], [37, 0], [0, 23]));
    // Of the prism's faces, only the slanted one has a normal with a positive x.
    const slant = state().evaluation.bodies[0]?.faces.find(({ normal }) => normal && normal[0] > 0.1)?.key ?? "";
    // Not additive stands for a click, additive for a tap. The second round finds the body already
    // on that face and must add no step.
    for (const additive of [false, true]) {
      state().setSelection([{ kind: "body", bodyId: PART }]);
      runCommandIfEnabled("print.placeOnPlate");
      state().select({ kind: "face", bodyId: PART, faceKey: slant }, { additive });
      await state().whenSettled();
    }
    expect(faceRef(state().evaluation, PART, slant).signature.centroid[2]).toBeCloseTo(0, 4);
    // The prism itself takes the first two steps, so what follows are the placements.
    expect(
      state()
        .features.slice(2)
        .map(({ name }) => name),
    ).toEqual(["Place on Plate 1"]);
    // The one notice comes from the second round; the first places the body without a word.
    expect(notices).toEqual(["The body already lies on that face."]);
  });
});
