/*
 * Checks that steps built on the copies of a sketch pattern hold up when the pattern gets another
 * count. Each test opens a small model, patterns some curves, builds holes, extrusions or blends
 * on them, then edits the count and compares faces or volumes of the new evaluation. Edges and
 * faces are picked by key from the evaluation at hand, so the model has to settle before they are
 * chosen. The counts go both up and down, so that copies appear, vanish and come back.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, faceRef, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { sketchingAgent } from "#test/support/sketch/sketching-agent.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** A step that rounds or bevels edges. */
type Blend = readonly [kind: "fillet" | "chamfer", size: number];

/**
 * Gives the tests their helpers around one agent session. `state` is a function and has to be
 * called again after each edit to see the new evaluation.
 */
async function openModel(features: readonly FeatureRecord[]) {
  const { state, call } = await sketchingAgent(features);
  // Face keys start with the id of the step that made them. The colon ends that id, so `blend1`
  // doesn't match the faces of a step `blend10`.
  const facesOf = (stepId: string) =>
    state().evaluation.bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith(`${stepId}:`)));
  /** Takes the edges from the last evaluation. */
  const blend = (id: string, [kind, size]: Blend, isChosen: (edge: ResultEdge) => boolean): void => {
    // Read once, so that the edges and the references made to them belong to the same evaluation.
    // Adding the step isn't awaited here; a caller that needs its faces waits for the model to
    // settle.
    const { evaluation } = state();
    const edges = evaluation.bodies.flatMap((body) =>
      body.edges.filter(isChosen).map(({ key }) => edgeRefAt(evaluation, body.id, key, "exact")),
    );
    const sizes = kind === "fillet" ? { radius: size } : { mode: "equal", distance: size };
    state().addFeature(stepOf(kind, id, { edges, ...sizes }));
  };
  /** How many faces the step has with that many copies, when nothing fails or warns. */
  const facesWith = async (stepId: string, count: number): Promise<number> => {
    await call("sketch.editPattern", { patternId: "pat1", count });
    const { errors, warnings } = state().evaluation;
    // Errors and warnings are merged into one object, so a message of either kind fails the test
    // and shows up in the difference.
    expect({ ...errors, ...warnings }).toEqual({});
    return facesOf(stepId).length;
  };
  return { state, call, facesOf, blend, facesWith };
}

it("keeps steps on the copies of a pattern when that gets another count", async () => {
  const { call, state } = await openModel([
    sketchStep("ground", rectangle([0, 0], 100, 20)),
    extrudeStep("plate", "ground"),
    sketchStep("s", circles([10, 5, 3], [10, 15, 3])),
  ]);
  // The count includes the original: 4 means each circle plus three copies, which makes c1 to c6.
  await call("sketch.pattern", { ids: ["circle0", "circle1"], count: 4, direction: [1, 0], spacing: 12 });
  const face = faceRef(state().evaluation, "body:plate", "plate:end:0");
  const drill = (id: string, diameter: number, ...circleIds: readonly string[]): void => {
    const placements = circleIds.map((entityId) => ({ kind: "sketchPoint", featureId: "s", entityId }));
    const size = { holeType: "simple", diameter, extent: { kind: "through" } };
    state().addFeature(stepOf("hole", id, { face, placements, ...size }));
  };
  // The numbers expected below fit ids that alternate between the sources: c1, c3 and c5 copy
  // circle0, and c2, c4 and c6 copy circle1. So `row` and `posts` use a complete row and should
  // grow with it, while `last` and `pins` use chosen copies and should not.
  drill("row", 2, "circle0", "c1", "c3", "c5");
  drill("last", 6, "c6");
  const raise = (id: string, ...regions: readonly string[]): void =>
    state().addFeature(extrudeStep(id, "s", { profile: { kind: "sketch", featureId: "s", regions } }));
  raise("pins", "c2", "c6");
  raise("posts", "circle1", "c2", "c4", "c6");

  const areasWith = async (count: number) => {
    await call("sketch.editPattern", { patternId: "pat1", count });
    const { bodies, errors } = state().evaluation;
    // Volumes are measured in rods of radius 1 and height 10, which have 10π. A hole of diameter 2
    // then counts 1, and a hole or post of radius 3 counts 9.
    const [left = 0, pins = 0, posts = 0] = bodies.map(({ volume }) => Math.round(volume / (10 * Math.PI)));
    // The uncut plate has 100 × 20 × 10 = 20000, or 2000/π ≈ 637 of these units; what is missing
    // from it was drilled.
    return { drilled: Math.round(2000 / Math.PI) - left, pins, posts, failing: Object.keys(errors) };
  };
  // `row` has grown to six holes and `last` adds 9. The posts grow to 6 × 9 = 54, but the pins
  // stay at two, 18.
  expect(await areasWith(6)).toEqual({ drilled: 6 + 9, pins: 18, posts: 54, failing: [] });
  // Three per row leaves no c6: `last` loses its one place and fails, `pins` keeps c2 alone, and
  // three posts give 27.
  expect(await areasWith(3)).toEqual({ drilled: 3, pins: 9, posts: 27, failing: ["last"] });
  // The fourth copy brings c6 back, and with it the hole and the pin, without the steps being
  // touched.
  expect(await areasWith(4)).toEqual({ drilled: 4 + 9, pins: 18, posts: 36, failing: [] });
});

it("bevels the rims of all copies of a hole, or of the chosen ones, when a pattern gets another count", async () => {
  const { call, state, facesOf, blend } = await openModel([
    sketchStep("ground", rectangle([0, 0], 60, 20)),
    extrudeStep("plate", "ground"),
    sketchStep("s", circles([6, 5, 2])),
  ]);
  // Holes stand at x = 6, 16 and 26 in two rows, y = 5 and 15. The first count changes the
  // columns, so a count of n normally gives 2n holes.
  const grid = { count: 3, direction: [1, 0], spacing: 10, count2: 2, spacing2: 10 };
  await call("sketch.pattern", { ids: ["circle0"], ...grid });
  state().addFeature(extrudeStep("holes", "s", { operation: "cut", targetBodyId: "body:plate" }));
  await state().whenSettled();
  blend("all", ["chamfer", 0.5], ({ key }) => key.includes("plate:end") && key.includes("holes"));
  // Chooses two rims on the other side of the plate, those of the holes at (16, 15) and (26, 15).
  // A hole has radius 2, so the column at x = 6 ends at 8 and the row at y = 5 ends at 7, both
  // short of the limits.
  blend(
    "some",
    ["chamfer", 0.5],
    ({ key, midpoint: [x, y] }) => key.includes("plate:start") && key.includes("holes") && x > 12 && y > 10,
  );
  await state().whenSettled();
  // Paints each bevel of `all`, so the test can also see whether a colour spreads to the bevels of
  // new copies.
  const red = facesOf("all").map(({ key }) => ({
    face: faceRef(state().evaluation, "body:plate", key),
    color: "#FF0000",
  }));
  state().addFeature(stepOf("setAppearance", "paint", { bodyId: "body:plate", color: "#FFFFFF", faces: red }));

  const bevelsWith = async (changes: object) => {
    await call("sketch.editPattern", { patternId: "pat1", ...changes });
    const { bodies, errors, warnings } = state().evaluation;
    // The keys of faceStyles are the painted faces. They must all belong to `all`, otherwise the
    // colour has slipped onto another face.
    const painted = bodies.flatMap(({ faceStyles = {} }) => Object.keys(faceStyles));
    expect(painted.every((key) => key.startsWith("all:"))).toBe(true);
    return {
      all: facesOf("all").length,
      red: painted.length,
      some: facesOf("some")
        .map(({ centroid: [x, y] }) => `${Math.round(x)},${Math.round(y)}`)
        .toSorted(),
      errors,
      warning: warnings["all"],
    };
  };
  const whole = { errors: {}, warning: undefined };
  // All rims were chosen on one side, so that step grows to 10 bevels; the other had a selection
  // and keeps its two holes.
  expect(await bevelsWith({ count: 5 })).toEqual({ all: 10, red: 10, some: ["16,15", "26,15"], ...whole });
  // The column at x = 26 is gone, which leaves `some` a single bevel; the next line expects it
  // back with the third column.
  expect(await bevelsWith({ count: 2 })).toEqual({ all: 4, red: 4, some: ["16,15"], ...whole });
  expect(await bevelsWith({ count: 3 })).toEqual({ all: 6, red: 6, some: ["16,15", "26,15"], ...whole });
  const warning = "Left out 2 edges that new copies of the pattern don't have";
  // The seventh column would stand at x = 66, beyond the plate's end at 60. Six columns give 12
  // bevels, and the two rims that can't exist are reported in a warning, not as an error.
  expect(await bevelsWith({ count: 7 })).toEqual({ all: 12, red: 12, some: ["16,15", "26,15"], errors: {}, warning });
});

it.each([
  ["extrude", "in rows", { direction: [1, 0], spacing: 12 }, [6, 3, 5]],
  // With 8 posts and 4 bores every second post has a bore that was another one's.
  ["extrude", "round a circle", { mode: "circular", center: [50, 10] }, [8, 3, 12, 4]],
  ["hole", "round a circle", { mode: "circular", center: [50, 10] }, [8, 4]],
])(
  "bevels the rims of all posts bored by %s %s when the patterns in both sketches get another count",
  async (kind, _, as, counts) => {
    // Posts of radius 4 and bores of radius 2 share their centres. The plate reaches from y = -40
    // to 60, which leaves room for the circular patterns, whose centres lie 40 away from (50, 10).
    const { call, state, facesOf, blend } = await openModel([
      sketchStep("ground", rectangle([0, -40], 100, 100)),
      extrudeStep("plate", "ground", { distance: 5 }),
      sketchStep("posts", circles([10, 10, 4])),
      sketchStep("bores", circles([10, 10, 2])),
    ]);
    await call("sketch.pattern", { featureId: "posts", ids: ["circle0"], count: 4, ...as });
    await call("sketch.pattern", { featureId: "bores", ids: ["circle0"], count: 4, ...as });
    const onPlate = { targetBodyId: "body:plate", distance: 15 };
    // Raised 15 from the same plane as the 5 thick plate, so the posts stand 10 above it.
    state().addFeature(extrudeStep("raised", "posts", { operation: "join", ...onPlate }));
    await state().whenSettled();
    const face = faceRef(state().evaluation, "body:plate", "raised:end:0");
    const centres = ["circle0", "c1", "c2", "c3"];
    const placements = centres.map((entityId) => ({ kind: "sketchPoint", featureId: "bores", entityId }));
    const size = { holeType: "simple", diameter: 4, extent: { kind: "through" } };
    // Both kinds make the same bore, since a diameter of 4 matches the circles of radius 2. They
    // differ in what they refer to: the hole step names sketch points, the extrusion uses the
    // regions of the sketch.
    state().addFeature(
      kind === "hole"
        ? stepOf("hole", "drilled", { face, placements, ...size })
        : extrudeStep("drilled", "bores", { operation: "cut", ...onPlate }),
    );
    await state().whenSettled();
    // An edge key joins the keys of its faces with `|`. This takes edges between a bore and a
    // raised post, which leaves out the lower rims, where the bores leave the plate.
    blend("rims", ["chamfer", 0.5], ({ key }) => /^drilled:.*\|raised:/u.test(key));
    await state().whenSettled();
    for (const count of counts) {
      // oxlint-disable no-await-in-loop -- each edit follows from the one before
      await call("sketch.editPattern", { featureId: "posts", patternId: "pat1", count });
      // Between the two edits the posts and bores differ in number. The check comes after the
      // second one, so it also shows that the state in between did no lasting damage to the chosen
      // rims.
      await call("sketch.editPattern", { featureId: "bores", patternId: "pat1", count });
      // oxlint-enable no-await-in-loop
      const { errors, warnings } = state().evaluation;
      // toEqual treats an undefined property like a missing one, so the expected object needs no
      // `warning` to demand that there is none.
      expect({ bevels: facesOf("rims").length, errors, warning: warnings["rims"] }).toEqual({
        bevels: count,
        errors: {},
      });
    }
  },
);

it("rounds the rims in all bored posts when the patterns of posts and bores in one sketch get another count", async () => {
  const { call, state, facesOf, blend } = await openModel([sketchStep("s", circles([20, 0, 4], [20, 0, 2]))]);
  await call("sketch.pattern", { mode: "circular", ids: ["circle0"], count: 4, center: [0, 0] });
  await call("sketch.pattern", { mode: "circular", ids: ["circle1"], count: 4, center: [0, 0] });
  // Each of these regions is a ring: the outer circle names it, and the bore in it is a hole. The
  // extrusion therefore makes four tubes.
  const tubes = { kind: "sketch", featureId: "s", regions: ["circle0", "c1", "c2", "c3"] } as const;
  state().addFeature(extrudeStep("tubes", "s", { profile: tubes }));
  await state().whenSettled();
  // Takes just the inner rims on top. Their length is 2π · 2 ≈ 12.6, below 13, while the outer
  // rims have about 25.1.
  blend("rims", ["fillet", 0.5], ({ midpoint, length }) => midpoint[2] > 9 && length < 13);
  await state().whenSettled();
  for (const count of [8, 4, 6]) {
    // oxlint-disable no-await-in-loop -- each edit follows from the one before
    await call("sketch.editPattern", { patternId: "pat1", count });
    await call("sketch.editPattern", { patternId: "pat2", count });
    // oxlint-enable no-await-in-loop
    const { errors, warnings } = state().evaluation;
    // One rounding for each tube; a key from errors or warnings would spoil the match.
    expect({ rounds: facesOf("rims").length, ...errors, ...warnings }).toEqual({ rounds: count });
  }
});

it("bevels all rims of a grid of windows whose outer row breaks through a side when it gets longer", async () => {
  const { call, state, blend, facesWith } = await openModel([
    sketchStep("ground", rectangle([0, 0], 60, 25)),
    extrudeStep("plate", "ground"),
    sketchStep("s", rectangle([4, 4], 5, 4)),
  ]);
  const lines = ["line0", "line1", "line2", "line3"];
  // The windows are 5 wide and 4 high and their rows start at y = 4, 14 and 24. The plate ends at
  // 25, so the third row, reaching to 28, cuts through its side.
  await call("sketch.pattern", { ids: lines, count: 3, direction: [1, 0], spacing: 10, count2: 3, spacing2: 10 });
  state().addFeature(extrudeStep("windows", "s", { operation: "cut", targetBodyId: "body:plate" }));
  await state().whenSettled();
  blend("rims", ["chamfer", 0.5], ({ key }) => key.includes("plate:end") && key.includes("windows"));
  await state().whenSettled();
  // The outer ones are open on one side.
  expect(await facesWith("rims", 5)).toBe(5 * (4 + 4 + 3));
});

it("keeps the roundings of an outline when the pattern of its notches gets another count", async () => {
  const { call, state, blend } = await openModel([
    sketchStep("s", together(rectangle([0, 0], 100, 20), circles([10, 20, 3]))),
  ]);
  await call("sketch.pattern", { ids: ["circle0"], count: 4, direction: [1, 0], spacing: 12 });
  // The circles straddle the upper side of the rectangle and cut it into several regions. The
  // largest is the bar with the notches taken out, and its key is what gets extruded.
  const [comb] = state()
    .features.filter(isSketchFeature)
    .flatMap(sketchProfiles)
    .toSorted((a, b) => b.area - a.area);
  state().addFeature(
    extrudeStep("comb", "s", { profile: { kind: "sketch", featureId: "s", regions: [comb?.key ?? ""] } }),
  );
  await state().whenSettled();
  // The two upright edges at the corners of the plain side, whose midpoints lie halfway up the
  // height of 10. No notch touches them, so their count should stay 2.
  blend("corners", ["fillet", 0.5], ({ midpoint: [, y, z] }) => y === 0 && z === 5);
  // Just the notch at x = 46, the last of 10, 22, 34 and 46, lies beyond 40.
  blend("one", ["fillet", 0.5], ({ midpoint: [x, , z], curve }) => curve === "circle" && z === 0 && x > 40);
  blend("rims", ["fillet", 0.5], ({ midpoint, curve }) => curve === "circle" && midpoint[2] === 10);
  // The straight pieces of the notched side: n notches leave n + 1 of them.
  blend("back", ["fillet", 0.5], ({ midpoint: [, y, z], curve }) => curve === "line" && y === 20 && z === 0);
  const roundedWith = async (count: number) => {
    await call("sketch.editPattern", { patternId: "pat1", count });
    const { bodies, errors } = state().evaluation;
    expect(errors).toEqual({});
    const keys = bodies.flatMap(({ faces }) => faces.map(({ key }) => key));
    // Counts only faces keyed `round` after the step's id, so other faces of a blend don't disturb
    // the numbers.
    return ["corners", "one", "rims", "back"].map((id) => keys.filter((key) => key.startsWith(`${id}:round:`)).length);
  };
  // Six notches give six rims and seven pieces between them, while `one` stays on its own notch.
  // With three that notch is gone, so it has no face, and with four it returns.
  expect(await roundedWith(6)).toEqual([2, 1, 6, 7]);
  expect(await roundedWith(3)).toEqual([2, 0, 3, 4]);
  expect(await roundedWith(4)).toEqual([2, 1, 4, 5]);
});

const LINES = ["line0", "line1", "line2", "line3"];

/**
 * One case of the table below: a plate, a shape cut out of it in a pattern, and blends on the
 * edges that result.
 */
interface Notched {
  readonly what: string;
  readonly ground: WrittenSketch;
  readonly notch: WrittenSketch;
  readonly pattern: object;
  /** The later one takes up the faces of the earlier one. */
  readonly steps: readonly (readonly [height: number, blend: Blend])[];
  /** Of the last step. */
  readonly faces: readonly (readonly [count: number, faces: number])[];
}

// The face counts follow from the edges of one notch. A half circle in a side has two upright
// edges, so 6 notches give 12 bevels. A square notch in the disc has four, two inside and two at
// the rim, so 5 give 20. On top of the knob each groove brings its own arc, two rounded corners
// and a piece of the rim, again four.
it.each<Notched>([
  {
    what: "both edges of all notches in a side",
    ground: rectangle([0, 0], 100, 20),
    notch: circles([10, 20, 3]),
    pattern: { ids: ["circle0"], count: 4, direction: [1, 0], spacing: 12 },
    steps: [[5, ["chamfer", 0.5]]],
    faces: [
      [6, 12],
      [3, 6],
      [4, 8],
    ],
  },
  {
    what: "all upright edges of the notches in a disc",
    ground: circles([0, 0, 30]),
    notch: rectangle([28, -2], 4, 4),
    pattern: { ids: LINES, mode: "circular", count: 3 },
    steps: [[5, ["fillet", 0.4]]],
    faces: [
      [5, 20],
      [2, 8],
      [3, 12],
    ],
  },
  {
    what: "the top of a knob, with the rounded corners of its grooves,",
    ground: circles([0, 0, 20]),
    notch: circles([20, 0, 4]),
    pattern: { ids: ["circle0"], mode: "circular", count: 3 },
    steps: [
      [5, ["fillet", 0.5]],
      [10, ["fillet", 0.5]],
    ],
    faces: [
      [5, 20],
      [3, 12],
      [2, 8],
    ],
  },
])("rounds or bevels $what when their pattern gets another count", async ({ ground, notch, pattern, steps, faces }) => {
  const { call, state, blend, facesWith } = await openModel([
    sketchStep("ground", ground),
    extrudeStep("plate", "ground"),
    sketchStep("s", notch),
  ]);
  await call("sketch.pattern", pattern);
  state().addFeature(extrudeStep("notches", "s", { operation: "cut", targetBodyId: "body:plate" }));
  for (const [index, [height, shape]] of steps.entries()) {
    // oxlint-disable-next-line no-await-in-loop -- it needs the edges of the one before
    await state().whenSettled();
    // At the top all edges count, including the pieces of the outer rim. Lower down the key has to
    // mention the notches, which leaves out edges that belong to the plate alone.
    const isChosen = ({ key, midpoint: [, , z] }: ResultEdge) => z === height && (z === 10 || key.includes("notches"));
    blend(`blend${index}`, shape, isChosen);
  }
  for (const [count, expected] of faces) {
    // oxlint-disable-next-line no-await-in-loop -- each edit follows from the one before
    expect(await facesWith(`blend${steps.length - 1}`, count)).toBe(expected);
  }
});

it("rounds a spoke of a wheel again when its pattern gets it back beside where another one was", async () => {
  // A rim between radii 32 and 40, a hub of radius 10 and one spoke, 6 wide, that runs from inside
  // the hub into the rim so that it joins both.
  const wheel = together(circles([0, 0, 40], [0, 0, 32], [0, 0, 10]), rectangle([5, -3], 31, 6));
  const { call, state, facesOf, blend } = await openModel([sketchStep("s", wheel)]);
  await call("sketch.pattern", { ids: ["line0", "line1", "line2", "line3"], mode: "circular", count: 6 });
  const profiles = state().features.filter(isSketchFeature).flatMap(sketchProfiles);
  // All but the windows between the spokes.
  const regions = profiles.flatMap(({ key, area }) => (area > 300 && area < 400 ? [] : [key]));
  state().addFeature(extrudeStep("wheel", "s", { profile: { kind: "sketch", featureId: "s", regions } }));
  await state().whenSettled();
  // Picks the two long upper edges of the spoke at 240°, the fifth of six. The one at 180° stays
  // near y = 0, and the one at 300° has a positive x.
  blend("round", ["fillet", 0.4], ({ midpoint: [x, y, z], curve }) => curve === "line" && z === 10 && x < 0 && y < -10);
  const roundedWith = async (count: number) => {
    await call("sketch.editPattern", { patternId: "pat1", count });
    return facesOf("round").length;
  };
  // Three spokes stand at 0°, 120° and 240°, so there is one in the old place, but it is the
  // third. The rounding belongs to the fifth and must not move over.
  expect(await roundedWith(3)).toBe(0);
  // The fifth spoke is back, now at 4 × 72° = 288° beside its old place, and both its edges are
  // rounded again.
  expect(await roundedWith(5)).toBe(2);
  expect(await roundedWith(6)).toBe(2);
});
