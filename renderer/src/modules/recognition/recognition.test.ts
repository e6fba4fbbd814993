/*
 * Runs recognition from end to end: parts are modelled as steps, loaded as imports without their
 * history, recognised, and then rebuilt or given handles. The tests compare volumes, labels and
 * steps with figures worked out from the drawn sizes. Many of them change the rebuilt steps
 * afterwards, since a part can have the right shape and still follow a change wrongly. Others
 * spoil a plan or a comparison to see it refused, and the last group drives the store's session as
 * the window does. They share one document, which each test loads anew.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { faceRefAt, findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";
import type { BodyComparison } from "#kernel/protocol/measuring.ts";
import { circles, extrudeStep, onXY, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import {
  ask,
  kernel,
  load,
  loadAsImport,
  recognize,
  state,
  volumeOf,
} from "#test/support/program/recognizing-document.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import type { RecognizedFeature } from "./finders/recognized-feature.ts";
import { planRebuild } from "./rebuild/plan-rebuild.ts";
import { runRecognition } from "./run-recognition.ts";
import type { RecognitionServices } from "./services.ts";
import { recognitionBlockReason } from "./session.ts";

vi.setConfig({ testTimeout: 180_000 });

/**
 * The plate is 40 × 30 and, with no distance given, 10 thick; the volumes and the sketches at
 * height 10 below count on that.
 */
const plate = [sketchStep("outline", rectangle([0, 0], 40, 30)), extrudeStep("part", "outline")];
/**
 * The sign picks the operation: a negative distance cuts down from the top at 10, a positive one
 * adds material above it. A distance of -10 goes right through.
 */
const onTop = (id: string, outline: ReturnType<typeof rectangle>, distance: number) => [
  sketchStep(`${id}Outline`, outline, onXY(10)),
  extrudeStep(id, `${id}Outline`, { distance, operation: distance < 0 ? "cut" : "join", targetBodyId: "body:part" }),
];
/**
 * Corners are pairs of radius and height, turned once around Z, so a radius of 3 makes a diameter
 * of 6.
 */
const turned = (...corners: readonly Vec2[]): FeatureRecord[] => [
  sketchStep("section", polygon(...corners), { kind: "plane", plane: "XZ", offset: 0 }),
  {
    id: "part",
    name: "Part",
    suppressed: false,
    kind: "revolve",
    profile: { kind: "sketch", featureId: "section" },
    axis: { kind: "world", axis: "Z" },
    angle: 360,
    operation: "new",
  },
];
/** The face of about this area, as a later step refers to it. */
const faceOf = (bodyId: string, size: number): FaceRef => {
  // The first face within 0.01 mm² is taken, so the size asked for must belong to one face of the
  // body only.
  const face = findBody(state().evaluation, bodyId)?.faces.find(({ area }) => Math.abs(area - size) < 0.01);
  const ref = faceRefAt(state().evaluation, bodyId, face?.key ?? "");
  if (!ref) throw new Error(`${bodyId} has no face of ${size} mm²`);
  return ref;
};

/**
 * The sketch plane goes through the origin, so the cut starts there and runs along Y for XZ and
 * along X for YZ.
 */
const cutAcross = (id: string, plane: "XZ" | "YZ", outline: ReturnType<typeof rectangle>, distance: number) => [
  sketchStep(`${id}Outline`, outline, { kind: "plane", plane, offset: 0 }),
  extrudeStep(id, `${id}Outline`, { distance, operation: "cut", targetBodyId: "body:part" }),
];

/**
 * Three holes Ø5 in a row, 10 apart, which recognition finds as single holes and as a pattern.
 */
const drilled = [...plate, ...onTop("holes", circles([10, 15, 2.5], [20, 15, 2.5], [30, 15, 2.5]), -10)];
/**
 * Both arms are 3 wide and meet at the one inside corner, [8, 8]. The edge from [25, 8] to that
 * corner is the one bevelled below: 17 long, with its middle at x = 16.5.
 */
const ell = polygon([5, 5], [25, 5], [25, 8], [8, 8], [8, 25], [5, 25]);
/**
 * No edge is named; the rule picks the concave ones, and on the extruded L that is just the
 * upright edge at the inside corner.
 */
const rounded = {
  id: "round",
  name: "Round",
  suppressed: false,
  kind: "fillet",
  radius: 2,
  edges: [],
  rules: [{ kind: "concave", bodyId: "body:part" }],
};

/** One of the two rims that meet at the inside corner. */
const bevelled = {
  id: "bevel",
  name: "Bevel",
  suppressed: false,
  kind: "chamfer",
  distance: 0.5,
  edges: [
    {
      bodyId: "body:part",
      key: "part:end:0|part:side:0:line2",
      signature: { curve: "line", midpoint: [16.5, 8, 10], length: 17, direction: [1, 0, 0] },
    },
  ],
};

// Each part is tried a second time lying askew, where its faces and axes no longer follow the
// world's axes.
describe.each([false, true])("lying askew: %s", (askew) => {
  it.each<[what: string, steps: FeatureRecord[], labels: RegExp[]]>([
    ["a row of holes", drilled, [/^Base extrude/u, /^Hole Ø5$/u, /^Linear pattern 3 holes \(Hole Ø5\)$/u]],
    ["a window", [...plate, ...onTop("window", rectangle([5, 5], 10, 10), -10)], [/^Base extrude/u]],
    [
      "an L-shaped pocket and a pin",
      [...plate, ...onTop("ell", ell, -3), ...onTop("pin", circles([30, 20, 3]), 8)],
      [/^Pocket outline × 3$/u, /^Boss Ø6 × 8$/u],
    ],
    [
      "a rounded inside corner",
      [sketchStep("outline", ell), extrudeStep("part", "outline", { distance: 40 }), rounded],
      [/^Fillet R2 \(1 edge\)$/u],
    ],
    [
      "a bevel that ends at an inside corner",
      [sketchStep("outline", ell), extrudeStep("part", "outline"), bevelled],
      [/^Chamfer 0.5 mm \(1 edge\)$/u],
    ],
    [
      "uneven chamfers",
      [
        sketchStep("outline", polygon([1, 0], [39, 0], [40, 2], [40, 30], [0, 30], [0, 2])),
        extrudeStep("part", "outline"),
      ],
      [/^Chamfer [12] × [12] mm \(2 edges\)$/u],
    ],
    [
      "a stepped shaft",
      turned([0, 0], [10, 0], [10, 10], [6, 10], [6, 20], [4, 20], [4, 29], [3, 30], [0, 30]),
      [/^Base revolve Ø20 × 30$/u, /^Chamfer 1 mm/u],
    ],
    [
      "a shaft of two diameters",
      turned([0, 0], [10, 0], [10, 20], [6, 20], [6, 50], [0, 50]),
      [/^Base revolve Ø20 × 50$/u],
    ],
    [
      "a fork with a hole for a pin",
      [...plate, ...onTop("gap", rectangle([5, -5], 30, 40), -7), ...cutAcross("pin", "YZ", circles([15, 6, 2]), 40)],
      [/^Hole Ø4$/u],
    ],
    [
      "a bore with an oil hole",
      [...plate, ...cutAcross("bore", "XZ", circles([20, 5, 3]), 30), ...onTop("oil", circles([20, 15, 1]), -5)],
      [/^Hole Ø6$/u, /^Hole Ø2$/u],
    ],
    [
      "a hole that ends in a slope",
      [
        ...plate,
        ...cutAcross("slope", "XZ", polygon([0, 5], [40, 10], [0, 10]), 30),
        ...onTop("hole", circles([20, 15, 4]), -10),
      ],
      [/^Hole Ø8$/u],
    ],
    ["a counterbore", turned([3, 0], [12, 0], [12, 10], [5, 10], [5, 6], [3, 6]), [/^Counterbored hole Ø6$/u]],
    ["a countersink", turned([3, 0], [12, 0], [12, 10], [5, 10], [3, 8]), [/^Countersunk hole Ø6$/u]],
  ])("rebuilds %s", async (_, steps, labels) => {
    const bodyId = await loadAsImport(steps, askew);
    // Taken before the rebuild, because the same body id stands for the rebuilt body afterwards.
    const volume = volumeOf(bodyId);
    const answer = await ask("interop.recognize", { bodyId, mode: "rebuild" });
    expect(answer).toMatchObject({ mode: "rebuild", errors: NO_ENTRIES });
    // Only the listed labels must be among the features; others may be found as well.
    const found = labels.map((label) => expect.objectContaining({ label: expect.stringMatching(label) }));
    expect(answer.features).toEqual(expect.arrayContaining(found));
    // The rebuilt body takes over the id of the import, and no second body is left over.
    expect(state().evaluation.bodies.map(({ id }) => id)).toEqual([bodyId]);
    expect(volumeOf(bodyId)).toBeCloseTo(volume, 3);
    // Once it is rebuilt, the body is refused for another recognition.
    expect(await ask("feature.recognize", { bodyId })).toMatchObject({ code: "unsupported" });
  });
});

it("takes a groove out of a turned section", async () => {
  // The radius falls from 10 to 8.5 between the heights 8 and 12, hence 4 wide and Ø17.
  const bodyId = await loadAsImport(turned([0, 0], [10, 0], [10, 8], [8.5, 8], [8.5, 12], [10, 12], [10, 30], [0, 30]));
  const { features, rebuild } = await recognize(bodyId);
  expect([features[1]?.label, rebuild.ok]).toEqual(["Groove 4 wide, Ø17", true]);
});

/**
 * The signs are the reverse of those in onTop: from the bottom at 0, a positive distance goes up
 * into the plate and cuts, a negative one adds material below.
 */
const atBottom = (id: string, outline: ReturnType<typeof circles>, distance: number) => [
  sketchStep(`${id}Outline`, outline),
  extrudeStep(id, `${id}Outline`, { distance, operation: distance < 0 ? "join" : "cut", targetBodyId: "body:part" }),
];
/**
 * Gives a new list in which steps of that name are copies with other fields; the document changes
 * only when the list is loaded.
 */
const changed = (name: string, fields: object) =>
  state().features.map((step) => (step.name === name ? Object.assign({ ...step }, fields) : step));
/** With all points of the base's sketch that have one coordinate at another. */
function changedSection(coordinate: "x" | "y", from: number, to: number) {
  // The sketch of the base goes by one of two names, and the tests here use both kinds of base,
  // extruded and turned.
  const section = state().features.find(({ name }) => name === "Base section" || name === "Base profile");
  if (!section || !isSketchFeature(section)) throw new Error("The base has no sketch");
  // The small tolerance allows for coordinates that were recovered from a body and may miss the
  // round number by a trace.
  const moved = (entity: SketchEntity): SketchEntity =>
    entity.kind === "point" && Math.abs(entity[coordinate] - from) < 1e-6
      ? Object.assign({ ...entity }, { [coordinate]: to })
      : entity;
  return changed(section.name, { entities: section.entities.map(moved) });
}

describe("a rebuilt part that is changed", () => {
  it.each([false, true])("keeps pockets and bosses on its faces, lying askew: %s", async (askew) => {
    const above = [...onTop("sunk", rectangle([5, 5], 6, 6), -3), ...onTop("pin", circles([30, 20, 3]), 8)];
    const below = [...atBottom("hollow", rectangle([15, 5], 6, 6), 3), ...atBottom("foot", circles([10, 20, 3]), -8)];
    const bodyId = await loadAsImport([...plate, ...above, ...below], askew);
    const volume = volumeOf(bodyId);
    await ask("interop.recognize", { bodyId, mode: "rebuild" });
    // A pocket left behind shows in the thinner plate, a boss in the thicker one.
    await load(changed("Base extrude", { distance: 7 }));
    // The base loses 40 × 30 × 3 = 3600, while pockets and bosses keep their sizes. A pocket that
    // stayed at its old height would change this figure.
    expect(volumeOf(bodyId)).toBeCloseTo(volume - 3600, 3);
    await load(changed("Base extrude", { distance: 14 }));
    // Counted from the first thickness of 10, not from 7: 40 × 30 × 4 = 4800 more.
    expect(volumeOf(bodyId)).toBeCloseTo(volume + 4800, 3);
  });

  // Of two half circles, one end would stay when the diameter changes, and the middle move.
  it("has a round boss drawn as a circle", async () => {
    const bodyId = await loadAsImport([...plate, ...onTop("pin", circles([30, 20, 3]), 8)]);
    await ask("interop.recognize", { bodyId, mode: "rebuild" });
    const outline = state().features.findLast(isSketchFeature);
    expect(outline?.entities.filter(({ kind }) => kind !== "point")).toMatchObject([
      { kind: "circle", radius: expect.closeTo(3) },
    ]);
  });

  it("drills on through a wall of a fork that gets thicker, and not into the other", async () => {
    // A U with walls from x = 0 to 4 and from 14 to 18, both 20 high and, once extruded, 10 deep.
    const fork = polygon([0, 0], [18, 0], [18, 20], [14, 20], [14, 4], [4, 4], [4, 20], [0, 20]);
    const bodyId = await loadAsImport([
      sketchStep("outline", fork),
      extrudeStep("part", "outline"),
      ...cutAcross("hole", "YZ", circles([12, 5, 2]), 40),
    ]);
    const volume = volumeOf(bodyId);
    await ask("interop.recognize", { bodyId, mode: "rebuild" });
    await load(changedSection("x", 18, 38));
    // The right wall grows by 20, which adds 20 × 20 × 10 less a bore of radius 2 through those
    // 20. Were the hole to keep its old length, the part with π would be missing.
    expect(volumeOf(bodyId)).toBeCloseTo(volume + 20 * (20 * 10 - 4 * Math.PI), 3);
  });

  it("keeps a groove open when the shaft gets thicker", async () => {
    const bodyId = await loadAsImport(turned([0, 0], [10, 0], [10, 8], [8, 8], [8, 12], [10, 12], [10, 30], [0, 30]));
    await ask("interop.recognize", { bodyId, mode: "rebuild" });
    await load(changedSection("x", 10, 15));
    // Of the 30 in length, 26 have the new radius of 15, and the 4 of the groove keep their bottom
    // at radius 8. A cut that ended at the old radius of 10 would leave a ring around it.
    expect(volumeOf(bodyId)).toBeCloseTo(Math.PI * (15 ** 2 * 26 + 8 ** 2 * 4), 3);
  });

  it("keeps the holes of a flange that was half as thick as its hub is high", async () => {
    // A disc of radius 20 and height 5, with a hub of radius 10 up to 10 and a bore of radius 4
    // through both.
    const flange = turned([20, 5], [10, 5], [10, 10], [4, 10], [4, 0], [20, 0]);
    const bodyId = await loadAsImport([...flange, ...atBottom("bolts", circles([15, 0, 2], [-15, 0, 2]), 5)]);
    await ask("interop.recognize", { bodyId, mode: "rebuild" });
    // Moves the two points at height 5, the rim of the disc and the foot of the hub, and leaves
    // the top of the hub at 10.
    await load(changedSection("y", 5, 7));
    // The disc is now 7 thick, 3 of the hub stand above it, the bore goes through all 10, and each
    // of the two holes of radius 2 through 7.
    expect(volumeOf(bodyId)).toBeCloseTo(Math.PI * (20 ** 2 * 7 + 10 ** 2 * 3 - 4 ** 2 * 10 - 2 * 2 ** 2 * 7), 3);
  });
});

const rod = [sketchStep("disc", circles([0, 0, 3])), extrudeStep("part", "disc", { distance: 6 })];
const nut = [
  sketchStep("outline", rectangle([-6, -6], 12, 12)),
  extrudeStep("part", "outline", { distance: 6 }),
  sketchStep("disc", circles([0, 0, 2.6])),
  extrudeStep("bore", "disc", { operation: "cut", targetBodyId: "body:part", distance: 6 }),
];

it.each([
  ["External thread M6 (modelled)", rod, 3],
  ["Internal thread M6 (modelled)", nut, 2.6],
])("finds an %s, and keeps it", async (label, steps, radius) => {
  await load(steps);
  // The face to be threaded is found by the area of its wall: 2π × 3 × 6 ≈ 113.1 for the rod, 2π ×
  // 2.6 × 6 ≈ 98.0 for the nut.
  const face = faceOf("body:part", 2 * Math.PI * radius * 6);
  const size = { family: "metric", size: "M6", length: { kind: "full" }, fit: "custom", allowance: 0.05 };
  const thread = { id: "thread", name: "Thread", kind: "thread", suppressed: false, face, ...size, modelled: true };
  const { features, rebuild } = await recognize(await loadAsImport([...steps, thread]));
  // The thread is reported among the features, yet no verified rebuild comes of it.
  expect([features.map((feature) => feature.label), rebuild.ok]).toEqual([expect.arrayContaining([label]), false]);
});

/**
 * Sets each offsetFace step to 6. This narrows the Ø8 hole in the next test but widens the Ø5.2
 * hole in the side of the pin.
 */
const narrowed = (step: FeatureRecord) => (step.kind === "offsetFace" ? { ...step, distance: 6 } : step);

it("gives a hole with a drill point a handle that resizes it", async () => {
  // The hole has radius 4 from height 10 down to 5, then a cone that meets the axis at 2.6.
  const bodyId = await loadAsImport(turned([0, 0], [12, 0], [12, 10], [4, 10], [4, 5], [0, 2.6]));
  const volume = volumeOf(bodyId);
  expect(await ask("interop.recognize", { bodyId, mode: "rebuild" })).toMatchObject({
    message: expect.stringContaining(
      'No verified rebuild: "Blind hole Ø8" cannot be rebuilt as a step: Blind hole with a drill point',
    ),
  });
  // With no mode asked for, the request falls back to handles when there is no verified rebuild.
  expect(await ask("interop.recognize", { bodyId })).toMatchObject({ mode: "handles" });
  expect(state().features[1]).toMatchObject({ name: "Blind hole Ø8 (edit)", mode: "diameter", distance: 8 });
  // A new handle holds the size the hole already has, so adding it must not change the body.
  expect(volumeOf(bodyId)).toBeCloseTo(volume, 6);
  await load(state().features.map(narrowed));
  // Between radius 4 and 3 lies a ring of π × (16 - 9), filled over a depth of 5. It is a lower
  // bound, as the cone below may shrink too.
  expect(volumeOf(bodyId) - volume).toBeGreaterThanOrEqual(Math.PI * 7 * 5);
});

it("gives the steps of a shaft handles where a drill point prevents its rebuild", async () => {
  // The part of the drill point test, on a foot of radius 5 that reaches down to -8: a boss Ø10
  // and 8 high.
  const shaft = turned([0, -8], [5, -8], [5, 0], [12, 0], [12, 10], [4, 10], [4, 5], [0, 2.6]);
  await ask("interop.recognize", { bodyId: await loadAsImport(shaft) });
  expect(state().features.map(({ name }) => name)).toEqual([
    "Import",
    "Boss height 8 (edit)",
    "Boss Ø10 (edit)",
    "Blind hole Ø8 (edit)",
  ]);
});

/**
 * The cut starts in the plane through the middle of the pin and its 12 go past the radius of 10,
 * so the hole is open on one side and ends flat inside.
 */
const pinWithHole = (radius: number) => [
  sketchStep("disc", circles([0, 0, 10])),
  extrudeStep("part", "disc", { distance: 50 }),
  ...cutAcross("hole", "XZ", circles([2, 30, radius]), 12),
];

it("gives a hole in the side of a pin a handle that resizes it", async () => {
  await load(pinWithHole(3));
  const wider = volumeOf("body:part");
  const bodyId = await loadAsImport(pinWithHole(2.6));
  const { features, rebuild } = await recognize(bodyId);
  expect(rebuild.reason).toBe(
    '"Blind hole Ø5.2" cannot be rebuilt as a step: The hole does not start on one flat face.',
  );
  // At 2 beside the middle, the hole's axis leaves the pin after √(10² - 2²) = 9.798, not after
  // 10.
  const hole = features.find(({ kind }) => kind === "hole");
  // Its axis meets the pin beside the middle.
  expect(hole?.params).toContainEqual({ name: "Depth", value: 9.798, unit: "mm" });
  await ask("interop.recognize", { bodyId });
  await load(state().features.map(narrowed));
  // Resizing the hole from Ø5.2 to Ø6 must give the same volume as a pin that was drilled with
  // radius 3 at once.
  expect(volumeOf(bodyId)).toBeCloseTo(wider, 3);
});

it("gives pockets and bosses handles for their depth, height and diameter", async () => {
  const sunk = onTop("sunk", rectangle([5, 5], 6, 6), -3);
  const bodyId = await loadAsImport([...plate, ...sunk, ...onTop("pin", circles([30, 20, 3]), 8)]);
  const volume = volumeOf(bodyId);
  expect(await ask("interop.recognize", { bodyId, mode: "handles" })).toMatchObject({ errors: NO_ENTRIES });
  expect(volumeOf(bodyId)).toBeCloseTo(volume, 6);
  // The new sizes for each handle, by the name of its step: the pocket 2 deeper, the boss 2 higher
  // and 2 wider.
  const sizes = new Map([
    ["Pocket depth 3 (edit)", 5],
    ["Boss height 8 (edit)", 10],
    ["Boss Ø6 (edit)", 8],
  ]);
  expect(
    state()
      .features.slice(1)
      .map(({ name }) => name),
  ).toEqual(expect.arrayContaining([...sizes.keys()]));
  // Steps that are not in the map, such as the import, get an undefined distance.
  await load(state().features.map((step) => Object.assign({ ...step }, { distance: sizes.get(step.name) })));
  expect(state().evaluation.errors).toEqual({});
  // The boss grows from 9π × 8 to 16π × 10, and the 6 × 6 pocket loses another 2 in depth.
  expect(volumeOf(bodyId) - volume).toBeCloseTo(Math.PI * (16 * 10 - 9 * 8) - 36 * 2, 3);
});

/**
 * Shifts one hole by 0.02 across its axis. The total volume stays the same, so only the
 * differences of the bodies and the distance of their surfaces, with its limit of 0.01, can show
 * it.
 */
const moved = (feature: RecognizedFeature): RecognizedFeature => {
  const { data } = feature;
  if (feature.id !== "hole-2" || data.kind !== "hole") return feature;
  return { ...feature, data: { ...data, entry: [data.entry[0], data.entry[1] + 0.02, data.entry[2]] } };
};

/**
 * One hole less is π × 2.5² × 10 ≈ 196 mm³ more material. That is far above the roughly 0.08 mm³
 * allowed for this plate, so the volumes give it away even where the other figures are set to 0.
 */
const withoutHole = (features: readonly RecognizedFeature[]) => features.filter(({ id }) => id !== "hole-2");

describe("a wrong rebuild", () => {
  // Leads the pipeline straight to the test kernel, without the store's session. An evaluation
  // that ends in anything but a result throws.
  const services: RecognitionServices = {
    async evaluate(features) {
      const outcome = await kernel.evaluate({ channel: "background", revision: 0, features }).outcome;
      if (outcome.kind !== "done") throw new Error(outcome.kind);
      return outcome.result;
    },
    brepIndex: kernel.brepIndex,
    compare: kernel.compareBodies,
    newId: (kind, taken) => state().allocateFeatureId(kind, taken),
  };

  it.each<[string, (features: readonly RecognizedFeature[]) => readonly RecognizedFeature[], Partial<BodyComparison>]>([
    ["without a hole", withoutHole, {}],
    ["with a hole moved", (features) => features.map(moved), {}],
    ["without a hole that booleans and meshes miss", withoutHole, { aMinusB: 0, bMinusA: 0, hausdorff: 0 }],
    ["with a negative difference", (features) => features, { bMinusA: -12_600 }],
    ["whose boolean failed", (features) => features, { aMinusB: NaN }],
    ["whose surfaces lie apart", (features) => features, { hausdorff: 0.02 }],
  ])("%s is not verified", async (_, spoil, figures) => {
    const bodyId = await loadAsImport(drilled);
    const { features } = state();
    // The same part first goes through unspoilt and must be verified, so that a refusal later can
    // only come from what was spoilt.
    const { recognition, rebuild } = await runRecognition(services, features, bodyId);
    // The real comparison still runs, and just the figures of the case are written over its
    // answer. NaN fails since no comparison with it is true, and -12,600 since its absolute value
    // is taken.
    const compare: RecognitionServices["compare"] = async (...request) => ({
      pairs: (await services.compare(...request)).pairs.map((pair) => Object.assign(pair, figures)),
      ms: 0,
    });
    const spoilt = { ...recognition, features: spoil(recognition.features) };
    const wrong = await planRebuild(
      spoilt,
      features,
      { ...services, compare },
      { include: null, patterns: true, threads: true },
    );
    expect([rebuild.ok, wrong.ok]).toEqual([true, false]);
    expect(wrong.reason).toMatch(/^The rebuilt part differs/u);
  });

  // The point at [39, 0] lies on a straight side and splits it into two faces in one plane, 39 ×
  // 10 and 1 × 10. If the rebuilt side is one face of 40 × 10, extruding it by 5 gives 2000
  // instead of 1950, and its center lies at x = 20 instead of 19.5.
  const split = [
    sketchStep("outline", polygon([0, 0], [39, 0], [40, 0], [40, 30], [0, 30])),
    extrudeStep("part", "outline"),
  ];
  // A second body, away from the plate, for the later step that aligns one body to the other.
  const pin = [sketchStep("disc", circles([80, 0, 3])), extrudeStep("pin", "disc")];

  it.each<[string, (side: FaceRef, end: FaceRef) => FeatureRecord[]]>([
    [
      "is larger",
      (side) => [extrudeStep("later", side, { distance: 5, operation: "join", targetBodyId: "body:part" })],
    ],
    [
      "lands elsewhere",
      (target, face) => [
        {
          id: "later",
          name: "Align",
          kind: "align",
          suppressed: false,
          bodyId: "body:pin",
          face,
          target,
          flip: false,
          center: true,
          offset: 0,
        },
      ],
    ],
  ])("is one with which a later step %s", async (_, later) => {
    await load([...split, ...pin]);
    // Loaded in two goes, because faceOf needs an evaluated document to make the references for
    // the later step: 390 is the 39 × 10 face, 9π the end of the pin.
    await load([...split, ...pin, ...later(faceOf("body:part", 390), faceOf("body:pin", 9 * Math.PI))]);
    // The later step works on the body as it is, so the refusal below is not due to a step that
    // had failed already.
    expect(state().evaluation.errors).toEqual({});
    expect((await recognize("body:part")).rebuild).toMatchObject({
      ok: false,
      reason: "A later step gives another result with the rebuilt body",
    });
  });
});

const kinds = () =>
  state()
    .features.map(({ kind }) => kind)
    .join(" ");

describe("in the window", () => {
  it("plans anew for a History that has changed, and applies as one step of undo", async () => {
    const bodyId = await loadAsImport(drilled);
    const first = state().startRecognition(bodyId);
    // The second run aborts the first, whose promise still resolves. Without patterns, each hole
    // becomes a step of its own.
    await Promise.all([state().setRecognitionOptions({ patterns: false }), first]);
    state().toggleRecognizedFeature("hole-1", false);
    expect(recognitionBlockReason(state().recognition)).toBe("The rebuild needs every feature (switched off: Hole Ø5)");
    expect(await state().applyRecognition()).toBe(false);
    state().toggleRecognizedFeature("hole-1", true);
    // The document now has another features array than the plan was made for, so applying has to
    // plan again first.
    state().commitDocumentChange([...state().features, sketchStep("later", circles([0, 0, 1]))]);
    expect(await state().applyRecognition()).toBe(true);
    // The new steps go in right after the import, ahead of the sketch that was added later.
    expect([kinds(), state().recognition]).toEqual([
      "importStep sketch extrude hole hole hole replaceBody sketch",
      null,
    ]);
    // A single undo takes back all the rebuilt steps and leaves the later sketch.
    state().undo();
    expect(kinds()).toBe("importStep sketch");
  });

  it("adds only the handles that are switched on", async () => {
    await state().startRecognition(await loadAsImport(drilled));
    state().setRecognitionMode("handles");
    // The middle hole is off, so two of the three get a handle. In this mode a feature that is
    // switched off does not block applying.
    state().toggleRecognizedFeature("hole-2", false);
    await state().applyRecognition();
    expect(state().features.map(({ name }) => name)).toEqual(["Import", "Hole Ø5 (edit)", "Hole Ø5 (edit)"]);
  });

  it("lets go of the kernel when it is closed during the comparison", async () => {
    const bodyId = await loadAsImport(drilled);
    // This comparison never ends by itself and rejects only on abort, so awaiting the job would
    // hang if the signal did not reach the kernel.
    const compare = vi
      .spyOn(kernel, "compareBodies")
      .mockImplementation(
        (_features, _request, signal) =>
          new Promise((_resolve, reject) => signal?.addEventListener("abort", () => reject(new Error("Cancelled")))),
      );
    onTestFinished(() => compare.mockRestore());
    const job = state().startRecognition(bodyId);
    // Waits until the comparison has begun; closing sooner would end the run at an earlier stage.
    await vi.waitUntil(() => compare.mock.calls.length > 0, { timeout: 60_000 });
    state().closeRecognition();
    await job;
    expect(state().recognition).toBeNull();
  });

  it("leaves nothing behind when it is closed during a run", async () => {
    const bodyId = await loadAsImport(drilled);
    const { features } = state();
    const job = state().startRecognition(bodyId);
    // Closes at once, before the pipeline's import can have resolved, as nothing is awaited in
    // between.
    state().closeRecognition();
    await job;
    expect(state().recognition).toBeNull();
    // Compares identity: the very same array shows that nothing was committed.
    expect(state().features).toBe(features);
  });
});
