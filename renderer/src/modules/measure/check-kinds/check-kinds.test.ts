// oxlint-disable no-await-in-loop -- there is one document
import loadManifold from "manifold-3d";
import { afterEach, describe, expect, it, vi } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { KernelTimeoutError } from "#kernel/client/kernel-timeout-error.ts";
import type { ClearancePair } from "#kernel/protocol/measuring.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";
import { blockStep, primitiveStep } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, polygon, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ask, bodyTarget, faceTarget, kernel, openSteps, state } from "#test/support/program/measured-document.ts";
import { BOX_AND_LID, LID_PARAMETER } from "#test/support/values/box-and-lid.ts";

import { clearanceCheck } from "./clearance-check.ts";

/**
 * The slanted side leans by atan(rise / 10) from +Y: 45° at a rise of 10, about 36.87° at 7.5.
 */
const ramp = (rise: number) => sketchStep("side", polygon([100, 0], [110, 0], [100, rise]));
const finish = (material: string) =>
  stepOf("setAppearance", "finish", { bodyId: "body:box", color: "#808080", material });
/**
 * The box ends at x = 10 and the pin's axis is at 60, so the gap between them is 50 less the
 * radius.
 */
const pin = (radius: number) => primitiveStep("pin", "cylinder", { center: [60, 0, 0], radius, height: 10 });
/**
 * The top stays at 15 and only the underside moves. With a box 10 high, 12 leaves a gap of 2, 10
 * makes them touch, and 9 lets them share 10 × 10 × 1 = 100 mm³.
 */
const lid = (bottom: number) => blockStep("lid", [0, 0, bottom], [10, 10, 15]);
const box = (width: number) => blockStep("box", [0, 0, 0], [width, 10, 10]);
/**
 * Cuts a groove 10 wide across the whole depth, from half the height up through the top. It
 * divides the top face in two, unless it reaches the end of the box.
 */
const slot = (x: number) =>
  blockStep("slot", [x, -1, 5], [x + 10, 11, 11], { operation: "cut", targetBodyId: "body:box" });
const MODEL = [box(10), lid(12), pin(2), ramp(10), extrudeStep("ramp", "side"), finish("pla")];
const PAIR = { a: "body:box", b: "body:lid" };

/**
 * Gives the result that adding the check returns at once, without waiting for the run in the
 * background.
 */
const add = async (kind: string, params: object) => (await ask("checks.add", { kind, params })).result;
const statuses = async () => (await ask("checks.run")).results.map(({ status }: { status: string }) => status);
/** What the run in the background comes to, which takes over all results that it believes unchanged. */
const background = () =>
  expect.poll(async () => (await ask("checks.list")).checks[0].lastResult, { timeout: 60_000, interval: 20 });

/**
 * Commits through the store like an edit by the user, so the background run starts and `undo` can
 * take it back. The step is found by its id, which must stay the same.
 */
function replaceStep(changed: FeatureRecord): void {
  state().commitDocumentChange(state().features.map((step) => (step.id === changed.id ? changed : step)));
}

// The spies sit on the one kernel that all tests here share, and would otherwise answer in the
// next test as well.
afterEach(() => void vi.restoreAllMocks());

// oxfmt-ignore
it.each<[kind: string, params: object, breaking: FeatureRecord, message: string]>([
  ["distance", { a: bodyTarget("box"), b: faceTarget("lid", "-Z"), min: 1.9, max: 2.1 }, lid(11), "1 mm — needs 1.9 mm – 2.1 mm"],
  ["distance", { a: faceTarget("box", "+Z"), b: faceTarget("lid", "-Z"), min: 1.9, max: 2.1 }, lid(8), "2 mm — but on the wrong side: box ↔ lid overlap"],
  ["angle", { a: faceTarget("ramp", "#Z and >X and >Y"), b: faceTarget("box", "+Y"), min: 44.5 }, ramp(7.5), "36.87° — needs ≥ 44.5°"],
  ["length", { target: faceTarget("pin", "%CYLINDER"), quantity: "diameter", max: 4 }, pin(2.1), "4.2 mm — needs ≤ 4 mm"],
  ["clearance", { ...PAIR, min: 0.3 }, lid(10), "box ↔ lid: 0 mm — needs ≥ 0.3 mm"],
  ["clearance", { min: 0 }, lid(9), "box ↔ lid overlap (100 mm³)"],
  ["clearance", { min: 2 }, box(101), "(+1 more)"],
  ["volume", { bodies: ["body:box", "body:box"], min: 990, max: 1010 }, box(11), "1100 mm³ — needs 990 mm³ – 1010 mm³"],
  ["mass", { bodies: ["body:box"], max: 1.25 }, finish("petg"), "1.27 g — needs ≤ 1.25 g"],
])("a passing %s check fails when the model breaks it (%#)", async (kind, params, breaking, message) => {
  await openSteps(MODEL);
  await add(kind, params);
  // A pass has to be on record before the model is broken; only then does the next step show that
  // an old result isn't taken over by mistake.
  await background().toMatchObject({ status: "pass" });
  replaceStep(breaking);
  await background().toMatchObject({ status: "fail", message: expect.stringContaining(message) });
  // Going back must bring back the pass as well. For the mass this works only if the material
  // counts as a change, since the shape stays the same throughout.
  state().undo();
  await background().toMatchObject({ status: "pass" });
});

it("lets a distance pass between the far sides of two bodies that overlap", async () => {
  await openSteps([box(10), lid(8)]);
  // The underside of the box is at 0 and the top of the lid at 15. The bodies overlap between 8
  // and 10, but these two faces are on the right sides of each other, and a distance equal to
  // `max` still passes.
  const across = { a: faceTarget("box", "-Z"), b: faceTarget("lid", "+Z"), max: 15 };
  expect(await add("distance", across)).toMatchObject({ status: "pass", value: 15 });
});

it("takes no other piece of a surface for one that is lost, unless only their plane counts", async () => {
  // The groove at 20 leaves pieces of the top from 0 to 20 and from 30 to 60, so there is a second
  // piece to name.
  const piece = { kind: "face", face: { bodyId: "body:box", key: "box:top#2" } };
  await openSteps([box(60), lid(12), slot(20)]);
  await add("length", { target: piece, quantity: "area", min: 150 });
  await add("distance", { a: piece, b: bodyTarget("lid"), min: 1 });
  await add("distance", { a: piece, b: faceTarget("lid", "-Z"), min: 1 });
  expect(await statuses()).toEqual(["pass", "pass", "pass"]);
  // At 51 the groove runs out over the end at 60, and a single piece of the top is left.
  replaceStep(slot(51));
  // Area and distance to a body depend on the extent of the lost piece, so both err. Between two
  // parallel faces only the planes matter, and the top is still at height 10.
  expect(await statuses()).toEqual(["error", "error", "pass"]);
});

it("errs when a face is lost or the kernel runs out of time, and checks the next edit again", async () => {
  await openSteps(MODEL);
  await add("distance", { a: bodyTarget("box"), b: faceTarget("pin", "%CYLINDER"), min: 1 });
  // The same id now belongs to a block, which has no cylindrical face for the selector to find.
  replaceStep(blockStep("pin", [50, 0, 0], [60, 10, 10]));
  await background().toMatchObject({ status: "error", message: expect.stringContaining("matched 0 faces") });
  // Set up before the edit, since the edit is what starts the background run. Only the next query
  // fails.
  vi.spyOn(kernel, "measureDistance").mockRejectedValueOnce(new KernelTimeoutError("Measuring", 1000));
  replaceStep(pin(3));
  await background().toMatchObject({ status: "error", message: expect.stringContaining("Could not evaluate") });
  replaceStep(pin(4));
  // The radius is 4 now, and 50 - 4 = 46. The error from the time-out has not been carried over.
  await background().toMatchObject({ status: "pass", value: expect.closeTo(46, 6) });
});

it.each([
  ["length", { target: faceTarget("box", "+Z"), quantity: "diameter", min: 0 }, "Planar face has no diameter."],
  ["angle", { a: bodyTarget("box"), b: bodyTarget("lid"), min: 0 }, "An angle needs planar faces or straight edges."],
])("a %s check of what has none is an error", async (kind, params, message) => {
  await openSteps(MODEL);
  // An error and not a failure: the check has no value that could be compared with its range.
  expect(await add(kind, params)).toMatchObject({ status: "error", message });
});

it("lets an agent try a change and sweep two parameters without changing the document", async () => {
  // Ties the height of the box to the second parameter, so that the sweep can move both parts.
  const steps = mapChanged(BOX_AND_LID, (step) => (step.id === "box" ? { ...step, heightExpression: "wall" } : step));
  const wall = { ...LID_PARAMETER, id: "param-wall", name: "wall", value: 20, min: 16, max: 24 };
  await openSteps(steps, { parameters: [LID_PARAMETER, wall] });
  await add("clearance", { ...PAIR, min: 1 });
  // The state before the trial, for the comparison at the end.
  const [{ revision }, { features, history }] = [await ask("checks.list"), state()];
  await ask("transaction.begin");
  await ask("feature.edit", { featureId: "box", params: { height: 23 } });
  // With a transaction open, the checks run on the staged model by default. The committed one must
  // still pass, which shows that the two are kept apart.
  expect(await ask("checks.run")).toMatchObject({ scope: "staged", passed: false });
  expect(await ask("checks.run", { scope: "committed" })).toMatchObject({ passed: true });
  await ask("transaction.cancel");
  const { samples } = await ask("parameters.sweep", {
    parameters: [{ parameterId: "lid" }, { parameterId: "wall" }],
    combine: "all",
  });
  // Three samples for each parameter give nine combinations, in which `wall` changes fastest. The
  // gap is 30 - lid - wall: 8 and 20 leave 2 and pass, 14 and 16 leave 0 and fail.
  const expected = [4, 8, 14].flatMap((down) =>
    [16, 20, 24].map((up) => ({ values: { lid: down, wall: up }, ok: 30 - down - up >= 1 })),
  );
  expect(samples).toMatchObject(expected);
  // Revision and history are compared along with the features, because an edit that was made and
  // undone would leave the same features behind.
  expect([(await ask("checks.list")).revision, state().features, state().history]).toEqual([
    revision,
    features,
    history,
  ]);
});

/**
 * Calls the check directly, so a test can set the time budget and say when the run is cancelled.
 * Bodies are named by their ids in the messages.
 */
const run = (min: number, cancelled = () => false) =>
  clearanceCheck.evaluate({ min }, { ...state(), kernel, bodyName: (id) => id, cancelled, budgetMs: 50 });

describe("a clearance check", () => {
  /** Four blocks in a row, 1 mm apart, whose six pairs are all closer than 100 mm. */
  const ROW = [0, 1, 2, 3].map((n) => blockStep(`b${n}`, [2 * n, 0, 0], [2 * n + 1, 1, 1]));
  // A distance of 200 is more than any minimum asked for below, so an answered pair passes unless
  // a test overrides something.
  const CLEAR: ClearancePair = {
    a: "",
    b: "",
    distance: 200,
    pointA: [0, 0, 0],
    pointB: [0, 0, 200],
    relation: "clear",
    overlapVolume: 0,
    ms: 1,
  };
  // Answers every requested pair at once and claims `ms` of kernel time for the call, so budgets
  // can be tested without waiting.
  const answering = (fields: Partial<ClearancePair>, ms: number) =>
    vi.spyOn(kernel, "measureClearance").mockImplementation(async (_, { pairs }) => ({
      pairs: pairs.map(({ a, b }) => ({ ...CLEAR, a, b, ...fields })),
      skipped: [],
      ms,
    }));

  it.each([{ a: "body:b0" }, { a: "body:b0", b: "body:b0" }, { bodies: ["body:b0", "body:b0"] }])(
    "is refused when it could never fail: %j",
    async (bodies) => {
      // One body, or the same body twice, makes no pair that could be too close.
      await openSteps(ROW);
      const { message } = await ask("checks.add", { kind: "clearance", params: { ...bodies, min: 1 } });
      expect(message).toBe("params: give a and b, or at least two bodies");
    },
  );

  it("never passes on pairs that it hasn't measured", async () => {
    await openSteps(ROW);
    const query = answering({}, 1);
    // The blocks are at least 1 mm apart, so none comes within 0.5 mm. The kernel isn't asked at
    // all, which the count of calls below confirms.
    expect(await run(0.5)).toMatchObject({ status: "pass", value: null, message: "No bodies closer than 0.5 mm" });
    // Cancelled as soon as the first call has been made, while pairs are still waiting. What was
    // measured would pass, but the result has to be an error.
    expect(await run(100, () => query.mock.calls.length > 0)).toEqual({ status: "error", message: "Stopped." });
    expect(query).toHaveBeenCalledOnce();
    expect(await run(100)).toMatchObject({ status: "pass", details: { pairs: { length: 6 } } });
    // A single call now claims 60 ms of the 50 allowed, so the run ends with pairs left over and
    // says so instead of passing.
    answering({}, 60);
    expect(await run(100)).toMatchObject({ message: "Not finished within the time budget (4 of 6 pairs)." });
  });

  it("lets bodies touch at 0, unless their overlap is unknown", async () => {
    await openSteps([box(10), lid(10)]);
    // Touching bodies have a distance of 0, which is enough for a minimum of 0 as long as they are
    // known not to overlap.
    expect(await run(0)).toMatchObject({ status: "pass", value: 0 });
    // A null volume leaves open whether the bodies merely touch, so the check can neither pass nor
    // fail.
    answering({ relation: "contact", distance: 0, overlapVolume: null }, 1);
    expect(await run(0)).toEqual({
      status: "error",
      message: "The overlap of body:box and body:lid could not be computed.",
    });
  });

  // Compares the check with a second opinion from another library, which intersects the display
  // meshes. Curved faces are only approximated there, hence the margin of 1 mm³.
  it("never passes where the meshes of random boxes and cylinders share more than 1 mm³", async () => {
    const library = await loadManifold();
    // Needed before the classes of the library can be used.
    library.setup();
    const solidOf = ({ mesh: { positions, indices } }: ResultBody) => {
      // The arrays are copied, so the evaluation keeps its own. Merging joins vertices that lie in
      // the same place, without which faces meshed separately would not form a closed solid.
      const mesh = new library.Mesh({ numProp: 3, vertProperties: positions.slice(), triVerts: indices.slice() });
      mesh.merge();
      return new library.Manifold(mesh);
    };
    // A fixed seed gives the same shapes in every run, so a failing trial can be repeated by its
    // number.
    const random = seededRandom(20);
    const between = (least: number, most: number) => least + (most - least) * random();
    const vector = (least: number, most: number): Vec3 => [
      between(least, most),
      between(least, most),
      between(least, most),
    ];
    /** Every other one has a second piece far off. */
    const randomShape = (least: number, most: number): MakeShape => {
      // Everything random is drawn here and not in the returned function, so building the shape
      // again gives the same one. Adding, removing or reordering draws changes all the shapes that
      // follow.
      const [size, place, axis, isBox, isSplit] = [
        vector(least, most),
        vector(-9, 3),
        vector(-1, 1),
        random() < 0.5,
        random() < 0.5,
      ];
      // Drawn even if it isn't used, which keeps the number of draws per shape constant. The main
      // piece reaches no farther than 27 along an axis, so the second is well clear of it and
      // stretches the bounding box across empty space.
      const farOff = vector(60, 90);
      return (make) => {
        const piece = isBox ? make.box(size, place) : make.cylinder(size[0] / 2, size[1], place, axis);
        return isSplit ? make.fuse(piece, make.box([2, 2, 2], farOff)) : piece;
      };
    };
    const seen = { pass: 0, shared: 0 };
    for (let trial = 0; trial < 40; trial += 1) {
      // The first body is large and the second small, with places from the same range, so they
      // often overlap and the small one may lie wholly inside.
      await openSteps(shapeSteps({ a: randomShape(8, 24), b: randomShape(2, 8) }));
      const { status } = await run(0);
      const shared = library.Manifold.intersection(state().evaluation.bodies.map(solidOf)).volume();
      // With no more than 1 mm³ shared, the comparison holds whatever the status is. Otherwise the
      // check must fail, and an error isn't enough. The trial is included so that a mismatch shows
      // its number.
      expect([trial, shared > 1 ? status : "fail"]).toEqual([trial, "fail"]);
      seen.pass += Number(status === "pass");
      seen.shared += Number(shared > 1);
    }
    // Guards against a test that proves nothing: at least nine trials must pass and at least nine
    // must share volume.
    expect(Math.min(seen.pass, seen.shared)).toBeGreaterThan(8);
  });
});
