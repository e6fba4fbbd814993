/*
 * Rebuilds small documents with a kernel and checks that later steps keep hold of the edges,
 * faces, copies and pieces they were put on while earlier steps are edited, suppressed, rolled
 * back or undone. A test loads its steps through `openDocument`, waits for `settled`, looks up
 * keys in that model, adds steps that refer to them, then edits and settles again. The wait
 * matters, because the keys are read from the computed model. Results are compared by counts,
 * volumes and middles of faces, mostly with errors and warnings merged into one object.
 */
import { beforeAll, expect, it, onTestFinished } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { isSameStep } from "#foundation/model/references/follow-references.ts";
import { setNotifier } from "#store/notices.ts";
import { pickPlaneReference } from "#store/tools/picked-references.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { primitiveStep, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, faceRef, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { createDocumentStore } from "./document-store.ts";

beforeAll(registerDocumentModel);

const BODY = "body:plate";
const boreAt = (x: number) => sketchStep("bore", circles([x, 7, 3]));
/**
 * The back of this plate is the side at y = `depth`, made by `line2` of the rectangle. Changing
 * the depth therefore moves that side and leaves the front at y = 0.
 */
const plateOf = (depth: number) => sketchStep("outline", rectangle([0, 0], 60, depth));

/** A document of these steps; `settled` answers the model once it is rebuilt. */
async function openDocument(steps: readonly FeatureRecord[]) {
  // This is the getter itself, not a snapshot. Tests have to call `state()` again after an edit,
  // because an object taken earlier still holds the old features and evaluation.
  const state = createDocumentStore().getState;
  const settled = async () => {
    await state().whenSettled();
    return state().evaluation;
  };
  state().loadDocument(steps);
  state().attachKernel(await openModelKernel());
  return { state, settled };
}

// The wall stands on the plate from y = 34 to 40, so its back and the back of the plate are one
// face at first. That is why the key of the rounded edge names the side of the plate and not that
// of the wall.
it("keeps the edge of a fillet through edits that each change its surroundings", async () => {
  const { state, settled } = await openDocument([]);
  const add = (...steps: readonly FeatureRecord[]) => {
    for (const step of steps) state().addFeature(step);
    return settled();
  };
  const edit = (id: string, patch: object) => {
    state().editFeatureParams(id, { ...patch });
    return settled();
  };

  const top = faceRef(await add(plateOf(40), extrudeStep("plate", "outline")), BODY, "plate:end:0");
  // A wall that is flush with the back of the plate, and rounded there.
  const wall = await add(
    sketchStep("line", rectangle([0, 34], 60, 6), { kind: "face", face: top }),
    extrudeStep("wall", "line", { distance: 30, operation: "join", targetBodyId: BODY }),
  );
  const edge = edgeRefAt(wall, BODY, "plate:side:0:line2|wall:end:0", "exact");
  await add(stepOf("fillet", "round", { edges: [edge], radius: 2 }));
  // Keeps the very array from before the edits, for the comparison by identity after the undos.
  const { features } = state();

  await edit("plate", { distance: 16 });
  const thicker = state().features;
  // A new name for the first step must leave the steps after it unchanged.
  state().renameFeature("outline", "Base");
  expect(state().features.slice(1)).toEqual(thicker.slice(1));
  // The plate now reaches back to y = 55 while the wall still ends at 40. Their backs are no
  // longer one face, and the rounded edge belongs to the wall alone.
  expect((await edit("outline", { entities: plateOf(55).entities })).errors).toEqual({});
  // The edge bears another name now.
  const lower = await edit("wall", { distance: 12 });
  expect(lower).toMatchObject({ errors: NO_ENTRIES, warnings: NO_ENTRIES });
  const rounded = lower.bodies[0]?.faces.find(({ key }) => key.startsWith("round:"));
  // The plate is 16 high and the wall 12, so the edge lies at y = 40 and z = 28. A rounding of
  // radius 2 has its middle about 0.7 inside both faces, which rounds to 39 and 27.
  expect(rounded?.centroid.map(Math.round)).toEqual([30, 39, 27]);
  // Compares the steps with those from before the edits. Just the three that were edited by hand
  // may count as different; the fillet must not, even though its edge got another name in between.
  const edited = state().features.filter((step, index) => features[index] && !isSameStep(step, features[index]));
  expect(edited.map(({ id }) => id)).toEqual(["outline", "plate", "wall"]);

  // One undo for each action: two heights, the new name and the deeper outline. Ending at the same
  // array shows that following the references added no undo steps of its own.
  for (let steps = 0; steps < 4; steps += 1) state().undo();
  expect(state().features).toBe(features);
  expect((await settled()).errors).toEqual({});
});

/**
 * Draws a rectangle on the XZ plane and cuts 90 deep along Y, further than the longest wall below,
 * so the slit leaves two separate pieces of the wall's top edge.
 */
const notch = (...place: Parameters<typeof rectangle>) => [
  sketchStep("slit", rectangle(...place), { kind: "plane", plane: "XZ", offset: 0 }),
  extrudeStep("notch", "slit", { distance: 90, operation: "cut", targetBodyId: BODY }),
];

// The second case cuts a slit from x = 2 to 3 through the top of the wall, which is 5 wide and 50
// high. The end edge falls into two pieces with the suffixes `#1` and `#2`, and both have to be
// followed.
it.each([
  ["", [], ["plate:side:0:line2|wall:side:0:line2"]],
  [
    " and is cut through there",
    notch([2, 30], 1, 30),
    ["plate:side:0:line2|wall:side:0:line2#1", "plate:side:0:line2|wall:side:0:line2#2"],
  ],
])("rounds the corner of a wall wherever it ends, also when it was flush with its plate%s", async (_, cut, keys) => {
  const { state, settled } = await openDocument([
    plateOf(40),
    extrudeStep("plate", "outline"),
    sketchStep("profile", rectangle([0, 0], 5, 50), { kind: "plane", plane: "XZ", offset: 0 }),
    extrudeStep("wall", "profile", { distance: 40, operation: "join", targetBodyId: BODY }),
    ...cut,
  ]);
  const shown = await settled();
  const edges = keys.map((key) => edgeRefAt(shown, BODY, key, "exact"));
  state().addFeature(stepOf("fillet", "round", { edges, radius: 4 }));
  await settled();
  // The plate is 40 deep, so the wall ends short of its back at 24, beyond it at 70, flush with it
  // at 40 and beyond it again at 60. The edge changes its neighbouring faces on the way.
  for (const distance of [24, 70, 40, 60]) {
    state().editFeatureParams("wall", { distance });
    // oxlint-disable-next-line no-await-in-loop -- one edit after the other
    const { bodies, errors, warnings } = await settled();
    expect({ ...errors, ...warnings }).toEqual({});
    const rounded = bodies[0]?.faces.filter(({ key }) => key.startsWith("round:")) ?? [];
    // A rounding of radius 4 has its middle about 1.45 from the end of the wall, which rounds to 1
    // for any length. The list also has one entry per key, so a lost or doubled rounding fails
    // too.
    expect(rounded.map(({ centroid }) => Math.round(distance - centroid[1]))).toEqual(keys.map(() => 1));
  }
});

const centredPlate = (depth: number) => sketchStep("outline", rectangle([-30, 0], 60, depth));
/**
 * The wall begins at y = 34 on top of the plate at z = 10, so it is flush with the back of a plate
 * whose depth is 34 + `thick`: 6 fits 40 and 7 fits 41.
 */
const wallAtBack = (thick: number) => sketchStep("line", rectangle([-30, 34], 60, thick), onXY(10));
/** The area of two holes. */
const DISCS = 2 * Math.PI * 3 ** 2;

// The number in each case is the volume that its step takes away. Two holes of radius 3 and depth
// 6 make 6 × `DISCS`, and the engraving is 1 deep. The magnet pocket is a single disc of radius
// 3.075 and depth 3.2.
it.each([
  [
    "a drawn cut",
    6 * DISCS,
    () => extrudeStep("made", "places", { distance: -6, operation: "cut", targetBodyId: BODY }),
  ],
  [
    "the Hole tool",
    6 * DISCS,
    (face: FaceRef) => {
      const placements = [20, -20].map((u) => ({ kind: "point", u, v: 30 }));
      return stepOf("hole", "made", { face, placements, diameter: 6, extent: { kind: "blind", depth: 6 } });
    },
  ],
  [
    "an engraving",
    DISCS,
    (face: FaceRef) => stepOf("emboss", "made", { face, profile: { kind: "sketch", featureId: "places" }, depth: -1 }),
  ],
  [
    "a pocket for a magnet",
    Math.PI * 3.075 ** 2 * 3.2,
    (face: FaceRef) => {
      const placement = { plane: { kind: "face", face }, center: [20, 40, 30], rotation: 0, targetBodyId: BODY };
      return stepOf("partPocket", "made", { ...placement, pocketType: "magnet", size: "6x3", fit: "snug" });
    },
  ],
])(
  "keeps %s on its wall, which was flush with the plate, when one of them gets another size",
  async (_, removed, step) => {
    const { state, settled } = await openDocument([
      centredPlate(40),
      extrudeStep("plate", "outline"),
      wallAtBack(6),
      extrudeStep("wall", "line", { distance: 30, operation: "join", targetBodyId: BODY }),
    ]);
    // At this point wall and plate share one back face, so its key says nothing about which of the
    // two is meant. The places drawn on it lie at height 30, where there is just the wall, as the
    // plate ends at 10.
    const back = faceRef(await settled(), BODY, "plate:side:0:line2");
    state().addFeature(sketchStep("places", circles([20, 30, 3], [-20, 30, 3]), { kind: "face", face: back }));
    state().addFeature(step(back));
    await settled();
    // Each edit changes one of the two sizes, so the other has to be remembered for the expected
    // volume.
    let [depth, thick] = [40, 6];
    // The back of the plate goes to 45, 36 and 41 and that of the wall to 42 and 41. The two take
    // turns at standing out, and the last edit makes them flush again.
    for (const [changed, size] of [
      ["plate", 45],
      ["wall", 8],
      ["plate", 36],
      ["wall", 7],
      ["plate", 41],
    ] as const) {
      if (changed === "plate") state().editFeatureParams("outline", { ...centredPlate((depth = size)) });
      else state().editFeatureParams("line", { ...wallAtBack((thick = size)) });
      // oxlint-disable-next-line no-await-in-loop -- one edit after the other
      const { bodies, errors, warnings } = await settled();
      expect({ ...errors, ...warnings }).toEqual({});
      // The wall starts where the plate ends in height, so their volumes simply add up: depth 45
      // and thickness 6 give 60 × (450 + 180) = 37800 before the cut. A cut that stayed on the
      // back of the plate would begin too far out and remove too little.
      expect(bodies[0]?.volume).toBeCloseTo(60 * (10 * depth + 30 * thick) - removed, 1);
    }
  },
);

// The second value is the height of the click and the third the y at which the clicked part ends
// after the last edit. The wall stays at 25, while a plate 54 deep and centred on y = 0 reaches
// 27.
it.each([
  ["the wall", 20, 25],
  ["the plate", 5, 27],
] as const)(
  "goes by the face of %s that was clicked, once wall and plate are no longer flush",
  async (_, height, side) => {
    const { state, settled } = await openDocument([
      sketchStep("outline", rectangle([-40, -25], 80, 50)),
      extrudeStep("plate", "outline"),
      sketchStep("line", rectangle([-40, 19], 80, 6), onXY(10)),
      extrudeStep("wall", "line", { distance: 30, operation: "join", targetBodyId: BODY }),
      sketchStep("far", rectangle([0, 12], 4, 4), { kind: "plane", plane: "XZ", offset: 60 }),
    ]);
    const { key: faceKey } = faceRef(await settled(), BODY, "plate:side:0:line2");
    // The face is the same in both cases; the clicked point is the one thing that tells wall from
    // plate. Height 20 lies on the wall, which spans 10 to 40, and height 5 on the plate below it.
    const base = pickPlaneReference(
      { kind: "face", bodyId: BODY, faceKey, point: [3, 25, height] },
      state().evaluation,
    );
    // Stops the test if no face was picked, and narrows the type for the steps that use `base`.
    if (base?.kind !== "face") throw new Error("No face");
    state().addFeature(stepOf("constructionPlane", "beside", { definition: { kind: "offset", base, distance: 5 } }));
    state().addFeature(extrudeStep("peg", "far", { distance: -1, extent: { kind: "toObject", target: base } }));
    state().addFeature(stepOf("mirror", "twin", { bodyIds: ["body:peg"], plane: base, keepOriginal: true }));
    await settled();
    // At 54 the backs are apart, at 50 they are flush again, and at 54 apart once more. The choice
    // made by the click must outlast the flush state in between.
    for (const depth of [54, 50, 54]) {
      state().editFeatureParams("outline", { ...sketchStep("outline", rectangle([-40, -depth / 2], 80, depth)) });
      // oxlint-disable-next-line no-await-in-loop -- one edit after the other
      await settled();
    }
    const { bodies, datums, errors, warnings } = state().evaluation;
    expect({ ...errors, ...warnings }).toEqual({});
    const peg = bodies.find(({ id }) => id === "body:peg");
    const twin = bodies.find(({ id }) => id.startsWith("body:twin"));
    // Three kinds of step use the same reference. The construction plane lies 5 beyond the face,
    // the peg grows from y = 60 back to the face, and its mirror image ends where the peg begins.
    // With the wall clicked that makes 30, 25 and 25.
    expect([datums?.[0]?.center[1], peg?.min[1], twin?.max[1]]).toEqual(near([side + 5, side, side], 3));
  },
);

// The groove runs across the whole width from y = 14 to 20 and splits the top of the plate into a
// front and a back piece. The bore at y = 7 goes through the front one, so moving it must not
// affect steps on the back one.
it("keeps steps on their half of a plate when the other half gets another hole, or both are one for a while", async () => {
  const cut = { operation: "cut", targetBodyId: BODY } as const;
  const { state, settled } = await openDocument([
    plateOf(40),
    extrudeStep("plate", "outline"),
    sketchStep("line", rectangle([0, 14], 60, 6), onXY(10)),
    extrudeStep("groove", "line", { ...cut, distance: -4 }),
    boreAt(20),
    extrudeStep("hole", "bore", cut),
  ]);
  const halves = await settled();
  // Finds the back piece by its place, not by a key written out here. The floor of the groove also
  // faces up, but its middle is at y = 17 and so fails the test for more than 20.
  const [back = "", edge = ""] = halves.bodies.flatMap(({ faces, edges }) => [
    faces.find(({ normal, centroid }) => normal?.[2] === 1 && centroid[1] > 20)?.key ?? "",
    edges.find(({ midpoint: [x, y, z] }) => x === 60 && y > 20 && z === 10)?.key ?? "",
  ]);
  state().addFeature(stepOf("fillet", "round", { edges: [edgeRefAt(halves, BODY, edge, "exact")], radius: 1 }));
  state().addFeature(extrudeStep("pull", faceRef(halves, BODY, back), { distance: 2 }));
  const { bodies } = await settled();

  /** The middles of the raised half and of the rounding. */
  const madeOn = (model: typeof halves) =>
    model.bodies.flatMap(({ faces }) =>
      faces.flatMap(({ key, centroid: [x, y, z] }) =>
        key.startsWith("round:round") || z === 12 ? [[x, y].map(Math.round)] : [],
      ),
    );
  // The bore moves from x = 20 to 45 within the front piece. It removes as much as before, so the
  // volume has to stay the same if fillet and pull are still on the back piece.
  state().editFeatureParams("bore", { entities: boreAt(45).entities });
  const moved = await settled();
  expect(moved).toMatchObject({
    errors: NO_ENTRIES,
    warnings: NO_ENTRIES,
    bodies: [{ volume: expect.closeTo(bodies[0]?.volume ?? 0) }],
  });
  // The back piece now spans y = 20 to 110, whose middle is 65. Both steps are expected to follow
  // it there from 30.
  state().editFeatureParams("outline", { entities: plateOf(110).entities });
  const grown = await settled();
  // Without the groove the top is a single face, and the bore moves back while that lasts. When
  // the groove returns, the two steps must find the back piece again although the model changed in
  // the meantime.
  state().setSuppressed("groove", true);
  await settled();
  state().editFeatureParams("bore", { entities: boreAt(20).entities });
  await settled();
  state().setSuppressed("groove", false);
  expect([moved, grown, await settled()].map(madeOn)).toEqual(
    [30, 65, 65].map((y) => [
      [30, y],
      [60, y],
    ]),
  );
});

// The fillet is on an edge that exists only because of the chamfer: the one between the bevel and
// the back of the plate. Suppressing the chamfer takes that edge away.
it("keeps the edge of a fillet while the step that made the edge is suppressed", async () => {
  const { state, settled } = await openDocument([plateOf(40), extrudeStep("plate", "outline")]);
  const corner = edgeRefAt(await settled(), BODY, "plate:end:0|plate:side:0:line2", "exact");
  state().addFeature(stepOf("chamfer", "bevel", { edges: [corner], mode: "equal", distance: 0.5 }));
  const edge = edgeRefAt(await settled(), BODY, "bevel:chamfer:0|plate:side:0:line2", "exact");
  state().addFeature(stepOf("fillet", "round", { edges: [edge], radius: 0.2 }));
  const { bodies } = await settled();

  state().setSuppressed("bevel", true);
  // The corner of the plate stands in.
  expect((await settled()).warnings["round"]).toContain("re-bound");
  state().setSuppressed("bevel", false);
  // The volume must be exactly the former one. A fillet that had settled on the plate's corner for
  // good would give another.
  expect(await settled()).toMatchObject({
    errors: NO_ENTRIES,
    warnings: NO_ENTRIES,
    bodies: [{ volume: bodies[0]?.volume }],
  });
});

// The groove is 7 wide and runs right across the plate. Around x = −18 it splits the top and
// leaves the left border at x = −30 untouched; that border is the edge to be rounded.
it("returns to the edge of a fillet after a groove was in its place", async () => {
  const cut = { plane: onXY(10), flip: true, operation: "cut", targetBodyId: BODY } as const;
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 60, depth: 40, height: 10 }),
    primitiveStep("groove", "box", { ...cut, width: 7, depth: 100, height: 3, center: [-18, 0, 10] }),
  ]);
  const edge = edgeRefAt(await settled(), BODY, "plate:side:2|plate:top#1", "exact");
  state().addFeature(stepOf("fillet", "round", { edges: [edge], radius: 0.5 }));
  await settled();

  // Around x = −33 the groove spans −36.5 to −29.5 and swallows the left border. The fillet moves
  // to another edge with a warning, and this makeshift must not replace the edge that was first
  // chosen.
  state().editFeatureParams("groove", { center: [-33, 0, 10] });
  expect((await settled()).warnings["round"]).toContain("re-bound");
  state().editFeatureParams("groove", { center: [-18, 0, 10] });
  const { errors, bodies } = await settled();
  expect(errors).toEqual({});
  // Not at the rim of the groove.
  expect(bodies[0]?.faces.find(({ key }) => key.startsWith("round:"))?.centroid[0]).toBeCloseTo(-30, 0);
});

// The left side of the joined body is the plate's at x = −30.5, while the turned copy ends at
// −28.5. The hole is put on the plate's side.
it("keeps a hole on its side of two joined plates that were flush there for a while", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 61, depth: 59, height: 9 }),
    stepOf("transform", "turned", { bodyId: BODY, copy: true, ...FORWARD, dx: 1, dy: 0, rz: 90 }),
    primitiveStep("more", "box", {
      width: 61,
      depth: 3,
      height: 9,
      center: [0, 31, 0],
      operation: "join",
      targetBodyId: BODY,
    }),
    stepOf("boolean", "both", { operation: "union", targetBodyId: "body:turned", toolBodyIds: [BODY] }),
  ]);
  const joined = await settled();
  // The limit of −30.4 lies between the two left sides, so it picks the one at −30.5 and passes
  // over that of the turned copy.
  const left = joined.bodies.flatMap(({ faces }) => faces.find(({ centroid: [x] }) => x < -30.4) ?? []);
  const face = faceRef(joined, "body:turned", left[0]?.key ?? "");
  const placements = [{ kind: "point", u: -6, v: 7 }];
  state().addFeature(
    stepOf("hole", "bore", { face, placements, holeType: "simple", diameter: 3, extent: { kind: "blind", depth: 8 } }),
  );
  // Fails on any error or warning before it answers, so equal places also mean that the hole was
  // made without complaint.
  const boredAt = async () => {
    const { bodies, errors, warnings } = await settled();
    expect({ ...errors, ...warnings }).toEqual({});
    return bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("bore:"))).map((f) => f.centroid);
  };
  const places = await boredAt();
  // Moving the plate by 2 along Y moves its copy, turned by 90 degrees, by −2 along X. The copy's
  // left side comes to −30.5 and is flush with the plate's. Moving back parts them, and the hole
  // must be on the plate's side again.
  state().editFeatureParams("plate", { center: [0, 2, 0] });
  await settled();
  state().editFeatureParams("plate", { center: [0, 0, 0] });
  expect(await boredAt()).toEqual(places);
});

// The copied sketch is stored with a circle of radius 5, but its projection follows the rim of the
// hole. That makes three states to tell apart: as stored, as last seen, and as it is now.
it("keeps a projected outline as it was last seen when its source goes", async () => {
  const [small, large] = [circles([30, 20, 5]), circles([30, 20, 8])];
  const { state, settled } = await openDocument([
    plateOf(40),
    extrudeStep("plate", "outline"),
    sketchStep("bore", small),
    extrudeStep("hole", "bore", { operation: "cut", targetBodyId: BODY }),
  ]);
  const edge = edgeRefAt(await settled(), BODY, "hole:side:0:circle0|plate:end:0", "exact");
  if (!edge) throw new Error("The hole has no rim");
  const projections = [{ id: "j1", source: { kind: "edge", ref: edge }, entities: ["circle0"] }] as const;
  state().addFeature(sketchStep("copy", small, onXY(20), { projections }));
  state().addFeature(extrudeStep("pin", "copy"));
  await settled();

  state().editFeatureParams("bore", { entities: sketchStep("bore", large).entities });
  // A pin of radius 8 and height 10 holds about 2011, one of the stored radius 5 only 785. The
  // volume therefore shows which circle was used.
  const pin = { id: "body:pin", volume: expect.closeTo(Math.PI * 64 * 10, 0) };
  expect(await settled()).toMatchObject({ warnings: NO_ENTRIES, bodies: [{}, pin] });
  // With the hole suppressed the rim is gone. The pin has to keep radius 8, the last one seen, and
  // the sketch warns about it; the warning goes away as soon as the hole is back.
  state().setSuppressed("hole", true);
  expect(await settled()).toMatchObject({ warnings: { copy: /kept as it was/u }, bodies: [{}, pin] });
  state().setSuppressed("hole", false);
  expect(await settled()).toMatchObject({ warnings: NO_ENTRIES, bodies: [{}, pin] });
});

const ring = (count: number) => ({ kind: "circular", axis: worldAxis("Z"), count, angle: 360 });
const row = (axis: "X" | "Y", count: number) => ({ direction: worldAxis(axis), count, spacing: 5 });
/**
 * `count` copies along X in two rows along Y, so `grid(3)` makes 6 bodies including the original.
 */
const grid = (count: number) => ({ kind: "linear", ...row("X", count), second: row("Y", 2) });
/**
 * The plate holds 100 × 100 × 2 = 20000 and a slot 3 × 2 × 2 = 12, so five slots leave 19940. This
 * works because slots 5 apart don't overlap.
 */
const vented = (slots: number): number => 20_000 - 12 * slots;

/** A plate from which a slot and its two copies are cut; answers what volumes another pattern of slots gives. */
async function openVentedPlate(toolBodyIds: readonly string[], ...between: readonly FeatureRecord[]) {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 100, depth: 100, height: 2 }),
    primitiveStep("slot", "box", { width: 3, depth: 2, height: 2 }),
    stepOf("pattern", "slots", { bodyIds: ["body:slot"], pattern: { kind: "linear", ...row("X", 3) } }),
    ...between,
    stepOf("boolean", "vent", { operation: "subtract", targetBodyId: BODY, toolBodyIds }),
  ]);
  // The document is computed with three slots before a caller edits the pattern, so the edit
  // starts from a model in which the copies already exist.
  await settled();
  // Answers one rounded volume for each body that is left. A copy that the cut missed shows up as
  // an extra entry of 12, so comparing the whole list also finds leftover bodies.
  return async (pattern: object) => {
    state().editFeatureParams("slots", { pattern: { kind: "linear", ...pattern } });
    const { bodies, errors } = await settled();
    expect(errors).toEqual({});
    return bodies.map(({ volume }) => Math.round(volume));
  };
}
/**
 * The original keeps its own id and the copies count from 1, which makes three bodies for a count
 * of 3.
 */
const ALL_SLOTS = ["body:slot", "body:slots:1", "body:slots:2"];

// The cut names three tools, but the count goes up and down and a second direction is added. The
// last two patterns both give six slots, once as 2 × 3 and once as 3 × 2.
it("goes on cutting with all copies of a pattern that gets another count", async () => {
  const volumesWith = await openVentedPlate(ALL_SLOTS);
  expect(await volumesWith(row("X", 5))).toEqual([vented(5)]);
  expect(await volumesWith(row("X", 2))).toEqual([vented(2)]);
  expect(await volumesWith({ ...row("X", 2), second: row("Y", 3) })).toEqual([vented(6)]);
  expect(await volumesWith({ ...row("X", 3), second: row("Y", 2) })).toEqual([vented(6)]);
});

// The first two slots cut the plate and the third cuts the lid. With a count of 2 the lid's only
// tool is missing, and its cut must fail rather than borrow a slot from the plate.
it("leaves each body its own copies when a pattern gets fewer and then as many again", async () => {
  const volumesWith = await openVentedPlate(
    ALL_SLOTS.slice(0, 2),
    primitiveStep("lid", "box", { width: 100, depth: 100, height: 2 }),
    stepOf("boolean", "lidVent", { operation: "subtract", targetBodyId: "body:lid", toolBodyIds: ALL_SLOTS.slice(2) }),
  );
  // The rejection comes from the check for errors inside the helper, whose message names the step
  // that failed.
  await expect(volumesWith(row("X", 2))).rejects.toThrow("lidVent");
  expect(await volumesWith(row("X", 3))).toEqual([vented(2), vented(1)]);
});

/**
 * A move by 9 along Y without rotation. Tests spread it into a transform and override single
 * values after it.
 */
const FORWARD = { dx: 0, dy: 9, dz: 0, rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0] };

// Each case copies the three slots once more, so the cut has six tools and the expected numbers
// are twice the pattern's: 5 in a row give 10, and a grid of 3 × 2 gives 12. The new slots lie
// clear of the rows at y = 0 and 5, since the move puts them at 9 and 14 and the mirror at 18 and
// 13.
it.each<[step: FeatureRecord, copies: readonly string[]]>([
  [
    stepOf("mirror", "m", { bodyIds: ALL_SLOTS, plane: { kind: "plane", plane: "XZ", offset: 9 }, keepOriginal: true }),
    ["body:m:0", "body:m:1", "body:m:2"],
  ],
  [
    stepOf("pattern", "p", { bodyIds: ALL_SLOTS, pattern: { kind: "linear", ...row("Y", 2), spacing: 9 } }),
    ["body:p:1", "body:p:201", "body:p:401"],
  ],
  [
    stepOf("transform", "t", {
      bodyId: "body:slot",
      bodyIds: ALL_SLOTS.slice(1),
      copy: true,
      ...FORWARD,
    }),
    ["body:t", "body:t:0", "body:t:1"],
  ],
])("goes on cutting with what $kind made of a pattern's copies", async (step, copies) => {
  const volumesWith = await openVentedPlate([...ALL_SLOTS, ...copies], step);
  expect(await volumesWith(row("X", 5))).toEqual([vented(10)]);
  expect(await volumesWith(grid(3))).toEqual([vented(12)]);
  expect(await volumesWith(grid(2))).toEqual([vented(8)]);
  expect(await volumesWith(grid(4))).toEqual([vented(16)]);
});

it("cuts with new copies where some were treated otherwise first, unless they were moved", async () => {
  const colour = stepOf("setAppearance", "red", { bodyId: "body:slots:1", color: "#FF0000" });
  const withColoured = await openVentedPlate(ALL_SLOTS, colour);
  expect(await withColoured(row("X", 4))).toEqual([vented(4)]);
  // The cut leaves out the third slot on purpose. A new copy can't be assumed to belong to the cut
  // then, so the third and fourth remain as bodies of 12 each.
  const withSome = await openVentedPlate(ALL_SLOTS.slice(0, 2));
  expect(await withSome(row("X", 4))).toEqual([vented(2), 12, 12]);
  // The third slot is raised by 1 and cuts just half its height, 6 instead of 12, which the
  // expected volume gives back. The fourth copy lacks that move and so stays a body of its own.
  const lift = stepOf("move", "lift", { bodyId: "body:slots:2", dx: 0, dy: 0, dz: 1 });
  const withMoved = await openVentedPlate(ALL_SLOTS, lift);
  expect(await withMoved(row("X", 4))).toEqual([vented(3) + 6, 12]);
});

// Copies are numbered along X first, so in a grid of 2 × 2 number 2 lies at (0, 5). With 3 or 4
// along X the same number would mean (10, 0). The pin has to follow the place in the grid, not the
// number.
it("leaves a step on the copied sketch that it was put on when a grid gets other counts", async () => {
  const { state, settled } = await openDocument([
    sketchStep("dot", circles([0, 0, 1])),
    stepOf("pattern", "dots", { bodyIds: [], sketchIds: ["dot"], pattern: grid(2) }),
    extrudeStep("pin", "dots:sketch:2"),
  ]);
  // Takes a face that has a normal, a flat end of the pin, whose middle gives the axis of the pin
  // in x and y.
  const middle = async () => (await settled()).bodies[0]?.faces.find(({ normal }) => normal)?.centroid.slice(0, 2);
  expect(await middle()).toEqual([0, 5]);
  for (const count of [4, 3, 2]) {
    state().editFeatureParams("dots", { pattern: grid(count) });
    // oxlint-disable-next-line no-await-in-loop -- each edit follows from the one before
    expect(await middle()).toEqual([0, 5]);
  }
});

// Slots 6 wide and 5 apart overlap by 1, so the union is one bar. Five of them are 6 + 4 × 5 = 26
// long with a section of 4, hence 26 × 4. The third slot is the target, so a count of 2 takes away
// the body that the others are joined to.
it("joins bodies to a copy again that was gone for a while", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("slot", "box", { width: 6, depth: 2, height: 2 }),
    stepOf("pattern", "slots", { bodyIds: ["body:slot"], pattern: { kind: "linear", ...row("X", 3) } }),
    stepOf("boolean", "row", { operation: "union", targetBodyId: ALL_SLOTS[2], toolBodyIds: ALL_SLOTS.slice(0, 2) }),
  ]);
  const made = await settled();
  const withCount = (count: number) => {
    state().editFeatureParams("slots", { pattern: { kind: "linear", ...row("X", count) } });
    return settled();
  };
  expect(await withCount(5)).toMatchObject({ errors: NO_ENTRIES, bodies: [{ volume: expect.closeTo(26 * 4) }] });
  expect((await withCount(2)).errors).toHaveProperty("row");
  expect(await withCount(3)).toMatchObject({ errors: NO_ENTRIES, bodies: [{ volume: made.bodies[0]?.volume }] });
});

// `third` lists where the third post stands for counts of 6, 3 and 4, in the order of the checks.
// In the row it stays at x = 20 − 2 × 8 = 4. On the ring it goes to 120, 240 and 180 degrees at
// radius 20, for instance to (−10, 17).
it.each([
  {
    name: "a row",
    pattern: (count: number) => ({ kind: "linear", ...row("X", count), spacing: -8 }),
    third: "4,0 4,0 4,0",
  },
  {
    name: "a ring",
    pattern: ring,
    third: "-10,17 -10,-17 -20,0",
  },
])("keeps fillets on all or on single posts of $name that gets another count", async ({ pattern, third }) => {
  const pegs = ["body:peg", "body:pegs:1", "body:pegs:2", "body:pegs:3"];
  // The mirror images are joined as well, so four posts in the pattern make eight on the plate,
  // and a fillet on all tops has to reach the images of new posts too.
  const toolBodyIds = [...pegs, "body:m:0", "body:m:1", "body:m:2", "body:m:3"];
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 100, depth: 200, height: 5 }),
    primitiveStep("peg", "cylinder", { radius: 2, height: 15, center: [20, 0, 0] }),
    stepOf("pattern", "pegs", { bodyIds: ["body:peg"], pattern: pattern(4) }),
    stepOf("mirror", "m", { bodyIds: pegs, plane: { kind: "plane", plane: "XZ", offset: 40 }, keepOriginal: true }),
    stepOf("boolean", "row", { operation: "union", targetBodyId: BODY, toolBodyIds }),
  ]);
  const joined = await settled();
  // Both fillets take their edges from the model before either was added, so the second doesn't
  // depend on keys that the first may have changed.
  const round = (id: string, height: number, isChosen: (x: number, y: number) => boolean): void => {
    const edges = joined.bodies.flatMap((body) =>
      body.edges.flatMap(({ key, midpoint: [x, y, z], curve }) =>
        curve === "circle" && z === height && isChosen(x, y) ? edgeRefAt(joined, BODY, key, "exact") : [],
      ),
    );
    state().addFeature(stepOf("fillet", id, { edges, radius: 0.5 }));
  };
  const [x, y] = pattern(4).kind === "linear" ? [4, 0] : [-20, 0];
  round("tops", 15, () => true);
  // The limit of 3 is more than the post's radius of 2 and less than the distance to the next
  // post, so it catches the foot of the third post and no other. Its mirror image is far off along
  // Y.
  round("foot", 5, (u, v) => Math.hypot(u - x, v - y) < 3);
  await settled();

  const roundedWith = async (count: number) => {
    state().editFeatureParams("pegs", { pattern: pattern(count) });
    const { bodies, errors, warnings } = await settled();
    expect({ ...errors, ...warnings }).toEqual({});
    const middlesOf = (id: string) =>
      bodies.flatMap(({ faces }) =>
        faces.flatMap(({ key, centroid }) =>
          key.startsWith(`${id}:`) ? [centroid.slice(0, 2).map(Math.round).join()] : [],
        ),
      );
    // Tops are counted by distinct places, so several faces on one post count once. The foot stays
    // a plain list, which fails if a second post is rounded.
    return { tops: new Set(middlesOf("tops")).size, foot: middlesOf("foot") };
  };
  const [first = "", second = "", last = ""] = third.split(" ");
  expect(await roundedWith(6)).toEqual({ tops: 12, foot: [first] });
  expect(await roundedWith(3)).toEqual({ tops: 6, foot: [second] });
  expect(await roundedWith(4)).toEqual({ tops: 8, foot: [last] });
});

// Nothing waits between adding the fillets and changing the count, so the edits arrive before a
// model with the fillets was awaited. References made from the joined model must still be
// understood.
it("rounds new posts along with all others when the count changes before the fillets were first computed", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 100, depth: 20, height: 5 }),
    primitiveStep("peg", "box", { width: 4, depth: 4, height: 15 }),
    stepOf("pattern", "pegs", { bodyIds: ["body:peg"], pattern: { kind: "linear", ...row("X", 3) } }),
    stepOf("boolean", "join", {
      operation: "union",
      targetBodyId: BODY,
      toolBodyIds: ["body:peg", "body:pegs:1", "body:pegs:2"],
    }),
  ]);
  const joined = await settled();
  const [body] = joined.bodies;
  const tops = body?.edges.filter(({ midpoint: [, , z] }) => z === 15) ?? [];
  // The posts are 4 wide and 5 apart, so the second spans x = 3 to 7. Its four bottom edges are
  // the whole choice, and new posts must not join it, unlike with the tops.
  const feet =
    body?.edges.filter(({ key, midpoint: [x, , z] }) => z === 5 && x >= 3 && x <= 7 && key.includes("peg")) ?? [];
  for (const [id, edges] of Object.entries({ tops, feet })) {
    const refs = edges.map(({ key }) => edgeRefAt(joined, BODY, key, "exact"));
    state().addFeature(stepOf("fillet", id, { edges: refs, radius: 0.2 }));
  }
  // Two edits in a row without a wait. The count of 2 must not make the third post's edges
  // disappear for good before 5 arrives.
  for (const count of [2, 5]) state().editFeatureParams("pegs", { pattern: { kind: "linear", ...row("X", count) } });
  const { bodies, errors, warnings } = await settled();
  const roundsOf = (id: string) =>
    bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith(`${id}:round`)));
  // Five posts with four top edges each make 20 roundings, while the feet stay at the four of the
  // second post.
  expect([roundsOf("tops"), roundsOf("feet")].map(({ length }) => length)).toEqual([5 * 4, 4]);
  expect({ ...errors, ...warnings }).toEqual({});
});

// The split at z = 6 leaves the lower pieces under the ids of the slots and gives the upper ones
// new ids under `body:cut`. The lower ones are joined to the plate and the upper ones to each
// other.
it("splits all copies of a pattern that gets another count, and keeps what is on their cut ends", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 100, depth: 20, height: 2 }),
    primitiveStep("slot", "box", { width: 3, depth: 2, height: 10 }),
    stepOf("pattern", "slots", { bodyIds: ["body:slot"], pattern: { kind: "linear", ...row("X", 3) } }),
    stepOf("split", "cut", { bodyId: ALL_SLOTS[0], bodyIds: ALL_SLOTS.slice(1), plane: onXY(6) }),
    stepOf("boolean", "feet", { operation: "union", targetBodyId: BODY, toolBodyIds: ALL_SLOTS }),
    stepOf("boolean", "caps", {
      operation: "union",
      targetBodyId: "body:cut",
      toolBodyIds: ["body:cut:102", "body:cut:104"],
    }),
  ]);
  const joined = await settled();
  // Picks the edge at y = 1 on the cut end of each foot. These edges exist only through the split,
  // so new copies have to be split before they can be bevelled.
  const edges = joined.bodies.flatMap(({ id, edges: all }) =>
    all.flatMap(({ key, midpoint: [, y, z] }) =>
      id === BODY && z === 6 && y === 1 ? edgeRefAt(joined, BODY, key, "exact") : [],
    ),
  );
  state().addFeature(stepOf("chamfer", "bevel", { edges, distance: 0.5 }));
  await settled();
  // A foot rises 4 above the plate and adds 3 × 2 × 4 = 24. Its bevel removes 0.5 × 0.5 / 2 × 3 =
  // 0.375. A cap is 4 high as well and holds 24, so with five slots the bodies have 4118.125 and
  // 120.
  for (const count of [5, 2, 3]) {
    state().editFeatureParams("slots", { pattern: { kind: "linear", ...row("X", count) } });
    // oxlint-disable-next-line no-await-in-loop -- each edit follows from the one before
    expect(await settled()).toMatchObject({
      errors: NO_ENTRIES,
      // The caps don't touch each other.
      warnings: expect.toBeOneOf([{ caps: expect.stringMatching(/loose piece/u) }]),
      bodies: [{ volume: expect.closeTo(4000 + count * (24 - 0.375)) }, { volume: expect.closeTo(count * 24) }],
    });
  }
});

/**
 * Copies are 30 apart along Y, more than the 12 that a plate is deep, so they never touch.
 */
const plateRow = (count: number) => ({ pattern: { kind: "linear", ...row("Y", count), spacing: 30 } });

// The cut at z = 8 takes the top off both posts on each copy. The left post begins higher than the
// right one, 20 against 15, so the pieces can be told apart by height.
it("keeps the pieces of split copies through edits, undo and reopening, and gives new copies the same", async () => {
  const join = { operation: "join", targetBodyId: BODY } as const;
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 50, depth: 12, height: 4 }),
    primitiveStep("left", "box", { width: 5, depth: 12, height: 20, center: [-20, 0, 0], ...join }),
    primitiveStep("right", "box", { width: 5, depth: 12, height: 15, center: [20, 0, 0], ...join }),
    stepOf("pattern", "rows", { bodyIds: [BODY], ...plateRow(2) }),
    stepOf("split", "cut", {
      bodyId: BODY,
      bodyIds: ["body:rows:1"],
      plane: onXY(),
      elements: [{ kind: "plane", plane: onXY(8) }],
    }),
  ]);
  /** How high the posts are that were cut off: first those that began as the left ones. */
  const heights = async () => {
    const { bodies, errors } = await settled();
    expect(errors).toEqual({});
    return [
      ["body:cut", "body:cut:11001", "body:cut:12001"],
      ["body:cut:10002", "body:cut:11002", "body:cut:12002"],
    ].map((ids) => bodies.flatMap(({ id, max }) => (ids.includes(id) ? Math.round(max[2]) : [])));
  };
  expect(await heights()).toEqual([
    [20, 20],
    [15, 15],
  ]);
  // Now the right piece is the larger. If ids were given out by size at each rebuild, left and
  // right would change places here.
  state().editFeatureParams("right", { height: 30 });
  expect(await heights()).toEqual([
    [20, 20],
    [30, 30],
  ]);
  state().editFeatureParams("rows", plateRow(3));
  const all = [
    [20, 20, 20],
    [30, 30, 30],
  ];
  expect(await heights()).toEqual(all);
  // Loads a deep copy of the steps, as when a document is opened again. What tells the pieces
  // apart must therefore be in the steps themselves and not in objects or memory of the former
  // session.
  state().loadDocument(structuredClone(state().features));
  expect(await heights()).toEqual(all);
  state().editFeatureParams("left", { height: 40 });
  expect(await heights()).toEqual([
    [40, 40, 40],
    [30, 30, 30],
  ]);
  state().undo();
  expect(await heights()).toEqual(all);
});

// The posts swap their order of size while the split is rolled back, so the split can't watch the
// change happen. It sees only the finished result when the rollback ends.
it("keeps the pieces of a split body also when sizes change while the History is rolled back above it", async () => {
  const join = { operation: "join", targetBodyId: BODY } as const;
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 50, depth: 12, height: 4 }),
    primitiveStep("left", "box", { width: 5, depth: 12, height: 20, center: [-20, 0, 0], ...join }),
    primitiveStep("right", "box", { width: 5, depth: 12, height: 15, center: [20, 0, 0], ...join }),
    stepOf("split", "cut", { bodyId: BODY, plane: onXY(), elements: [{ kind: "plane", plane: onXY(8) }] }),
  ]);
  /** Where the posts are that were cut off: first the one that began as the larger. */
  const posts = async () => {
    const { bodies, errors } = await settled();
    expect(errors).toEqual({});
    return ["body:cut", "body:cut:10002"].map((id) => bodies.find((body) => body.id === id)?.min[0]);
  };
  const before = await posts();
  expect(before).toEqual([-22.5, 17.5]);
  state().setRollback("right");
  await settled();
  state().setRollback("cut");
  await settled();
  // An edit and its undo directly after it, before a rebuild was awaited, must leave no trace in
  // how the pieces are assigned.
  state().editFeatureParams("right", { height: 25 });
  state().undo();
  await settled();
  // At 30 the right post is higher than the left one of 20, so its piece would come first by size.
  // The plate is then changed as well before the split is computed again.
  state().editFeatureParams("right", { height: 30 });
  await settled();
  state().editFeatureParams("plate", { depth: 20 });
  state().setRollback(null);
  expect(await posts()).toEqual(before);
});

/**
 * The second row lies 8 further along Y. Windows are 4 deep, so it spans y = 6 to 10 and ends
 * exactly at the side of the plate.
 */
const windowGrid = (count: number) => ({
  pattern: { kind: "linear", ...row("X", count), second: { ...row("Y", 2), spacing: 8 } },
});

it("bevels all rims of a grid of windows whose outer row breaks through a side when it gets longer", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 60, depth: 20, height: 2 }),
    primitiveStep("window", "box", { width: 3, depth: 4, height: 10, center: [0, 0, -5] }),
    stepOf("pattern", "grid", { bodyIds: ["body:window"], ...windowGrid(3) }),
  ]);
  const tools = (await settled()).bodies.flatMap(({ id }) => (id === BODY ? [] : id));
  state().addFeature(stepOf("boolean", "cut", { operation: "subtract", targetBodyId: BODY, toolBodyIds: tools }));
  const open = await settled();
  const rims = open.bodies.flatMap((body) => body.edges.filter(({ key }) => /plate:top.*window:/u.test(key)));
  // A window in the first row has four rim edges on top. One in the second row is open towards the
  // side and has three, so three columns make 21 edges and five make 35.
  expect(rims).toHaveLength(3 * (4 + 3));
  state().addFeature(
    stepOf("chamfer", "rims", { edges: rims.map(({ key }) => edgeRefAt(open, BODY, key, "exact")), distance: 0.5 }),
  );
  await settled();
  state().editFeatureParams("grid", windowGrid(5));
  const { bodies, errors, warnings } = await settled();
  const bevels = bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("rims:")));
  expect({ bevels: bevels.length, ...errors, ...warnings }).toEqual({ bevels: 5 * (4 + 3) });
});

// The second pattern names the post and its one copy. When the first pattern gets a third post,
// the second has to copy that one too, although its list doesn't name it.
it("rounds the posts of a row that is copied on when both patterns get more, and misses no others", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 100, depth: 50, height: 2 }),
    primitiveStep("post", "box", { width: 3, depth: 3, height: 10 }),
    stepOf("pattern", "row", { bodyIds: ["body:post"], pattern: { kind: "linear", ...row("X", 2) } }),
    stepOf("pattern", "rows", { bodyIds: ["body:post", "body:row:1"], pattern: { kind: "linear", ...row("Y", 2) } }),
  ]);
  const toolBodyIds = (await settled()).bodies.flatMap(({ id }) => (id === BODY ? [] : id));
  state().addFeature(stepOf("boolean", "joined", { operation: "union", targetBodyId: BODY, toolBodyIds }));
  const joined = await settled();
  const corners = joined.bodies.flatMap((body) => body.edges.filter(({ key }) => /post:.*\|post:/u.test(key)));
  // The keys also match the edges around the top of a post. Keeping those whose direction is along
  // Z leaves the four upright corners of each post.
  const upright = corners.filter(({ direction }) => Math.abs(direction?.[2] ?? 0) === 1);
  const edges = upright.map(({ key }) => edgeRefAt(joined, BODY, key, "exact"));
  state().addFeature(stepOf("fillet", "round", { edges, radius: 0.5 }));
  await settled();
  state().editFeatureParams("row", { pattern: { kind: "linear", ...row("X", 3) } });
  await settled();
  state().editFeatureParams("rows", { pattern: { kind: "linear", ...row("Y", 3) } });
  const { bodies, errors, warnings } = await settled();
  const rounds = bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("round:")));
  // Three posts in three rows make 9, with four rounded corners each.
  expect({ rounds: rounds.length, ...errors, ...warnings }).toEqual({ rounds: 9 * 4 });
});

// Each top gets a lift step of its own here, unlike a single step with a list of faces. There is
// nothing in such steps that a new copy could be added to, so a notice has to say what is missing.
it("says what new copies lack that the others have in steps of their own, and takes these back later", async () => {
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  // The notifier is shared by the whole module, so it is taken back even when the test fails;
  // otherwise later notices would end up in this list.
  onTestFinished(() => setNotifier(null));
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 100, depth: 20, height: 2 }),
    primitiveStep("slot", "box", { width: 3, depth: 2, height: 10 }),
    stepOf("pattern", "slots", { bodyIds: ["body:slot"], pattern: { kind: "linear", ...row("X", 3) } }),
    stepOf("boolean", "row", { operation: "union", targetBodyId: BODY, toolBodyIds: ALL_SLOTS }),
  ]);
  const joined = await settled();
  const tops = joined.bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("slot:top")));
  for (const { key } of tops) {
    state().addFeature(stepOf("moveFace", `lift ${key}`, { face: faceRef(joined, BODY, key), vector: [0, 0, 1] }));
  }
  const lifted = await settled();
  const withCount = (count: number) => {
    state().editFeatureParams("slots", { pattern: { kind: "linear", ...row("X", count) } });
    return settled();
  };
  // The third slot is gone, so its lift has no face and warns. The step itself must survive,
  // because the count of 3 brings back the slot and the full volume.
  expect(await withCount(2)).toMatchObject({ errors: NO_ENTRIES, warnings: { "lift slot:top#3": expect.any(String) } });
  expect(await withCount(3)).toMatchObject({
    errors: NO_ENTRIES,
    warnings: NO_ENTRIES,
    bodies: [{ volume: lifted.bodies[0]?.volume }],
  });
  expect(notices).toEqual([]);
  // Of five slots two are new and have no lift step, which is the number in the notice. Up to here
  // no new copy lacked anything, so the list was still empty.
  await withCount(5);
  expect(notices).toEqual(["New copies of the pattern lack what the others have: 2 × Move Face"]);
});

/**
 * Fixes the spacing first and leaves the count open, in the same form as `ring`, so both can be
 * handed to `openBoredPosts`.
 */
const spacedRow = (spacing: number) => (count: number) => ({ kind: "linear", ...row("X", count), spacing });

/** Three posts on a plate with a bore in each, whose rims are bevelled; tells what bevels other counts leave. */
async function openBoredPosts(patterns: Record<"posts" | "bores", (count: number) => object>, firstBore = 30) {
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  onTestFinished(() => setNotifier(null));
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 200, depth: 200, height: 5 }),
    primitiveStep("post", "cylinder", { radius: 4, height: 15, center: [30, 0, 0] }),
    stepOf("pattern", "posts", { bodyIds: ["body:post"], pattern: patterns.posts(3) }),
    stepOf("boolean", "joined", {
      operation: "union",
      targetBodyId: BODY,
      toolBodyIds: ["body:post", "body:posts:1", "body:posts:2"],
    }),
    primitiveStep("bore", "cylinder", { radius: 2, height: 15, center: [firstBore, 0, 0] }),
    stepOf("pattern", "bores", { bodyIds: ["body:bore"], pattern: patterns.bores(3) }),
    stepOf("boolean", "bored", {
      operation: "subtract",
      targetBodyId: BODY,
      toolBodyIds: ["body:bore", "body:bores:1", "body:bores:2"],
    }),
  ]);
  const bored = await settled();
  // Matches edges between the wall of a bore and a face of a post, which leaves out the rims that
  // the bores have at the plate.
  const rims = bored.bodies.flatMap((body) => body.edges.filter(({ key }) => /^bore:.*\|post:/u.test(key)));
  const edges = rims.map(({ key }) => edgeRefAt(bored, BODY, key, "exact"));
  state().addFeature(stepOf("chamfer", "rims", { edges, distance: 0.5 }));
  await settled();
  // Errors and warnings are spread into the answer, so comparing it with the number of bevels
  // alone also shows that there were none.
  const withCount = async (id: "posts" | "bores", count: number) => {
    state().editFeatureParams(id, { pattern: patterns[id](count) });
    const { bodies, errors, warnings } = await settled();
    const bevels = bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("rims:")));
    return { bevels: bevels.length, ...errors, ...warnings };
  };
  return { withCount, notices };
}

// A bevel needs both a post and a bore in it, so the expected number is the smaller of the two
// counts: 5 posts and 3 bores give 3, and 2 posts and 4 bores give 2.
it("keeps a bevel on the rims of all bored posts when posts and bores get other counts one after the other", async () => {
  const { withCount, notices } = await openBoredPosts({ posts: spacedRow(10), bores: spacedRow(10) });
  expect(await withCount("posts", 5)).toEqual({ bevels: 3 });
  expect(await withCount("bores", 5)).toEqual({ bevels: 5 });
  expect(await withCount("bores", 2)).toEqual({ bevels: 2 });
  expect(await withCount("posts", 2)).toEqual({ bevels: 2 });
  expect(await withCount("bores", 4)).toEqual({ bevels: 2 });
  expect(await withCount("posts", 4)).toEqual({ bevels: 4 });
  expect(notices).toEqual([]);
});

// On a circle another count moves the copies, so between the two edits posts and bores may stand
// at different angles. That state isn't checked; the bevels have to be complete once the second
// edit makes the counts equal.
it("bevels the rims of all bored posts on a circle again once both have the same count", async () => {
  const { withCount, notices } = await openBoredPosts({ posts: ring, bores: ring });
  for (const count of [6, 4, 2, 4]) {
    // oxlint-disable no-await-in-loop -- each edit follows from the one before
    await withCount("posts", count);
    expect(await withCount("bores", count)).toEqual({ bevels: count });
    // oxlint-enable no-await-in-loop
  }
  expect(notices).toEqual([]);
});

// The bores start at x = 50 and run back to 30, while the posts start at 30. They meet at three
// posts, but a fourth post at x = 60 has no bore and so can't get a bevel.
it("says that new posts lack a bevel when their bores are counted from the other end", async () => {
  const { withCount, notices } = await openBoredPosts({ posts: spacedRow(10), bores: spacedRow(-10) }, 50);
  expect(await withCount("posts", 4)).toEqual({ bevels: 3 });
  expect(notices).toEqual(["New copies of the pattern lack what the others have: 1 × Chamfer"]);
});

/** A knob with grooves from its top to its bottom; puts a chamfer on what is chosen, and tells where each bevel lies. */
async function openGroovedKnob() {
  const tools = ["body:groove", "body:ring:1", "body:ring:2", "body:ring:3"];
  const { state, settled } = await openDocument([
    primitiveStep("plate", "cylinder", { radius: 20, height: 12 }),
    primitiveStep("groove", "cylinder", { radius: 2.5, height: 30, center: [20, 0, -5] }),
    stepOf("pattern", "ring", { bodyIds: ["body:groove"], pattern: ring(4) }),
    stepOf("boolean", "cut", { operation: "subtract", targetBodyId: BODY, toolBodyIds: tools }),
  ]);
  const grooved = await settled();
  // The edges are looked up in the model without bevels, so several bevels can be added one after
  // the other with keys that still fit.
  const bevel = (id: string, distance: number, isChosen: (midpoint: Vec3) => boolean): void => {
    const edges = grooved.bodies.flatMap((body) =>
      body.edges.flatMap(({ key, midpoint }) => (isChosen(midpoint) ? edgeRefAt(grooved, BODY, key, "exact") : [])),
    );
    state().addFeature(stepOf("chamfer", id, { edges, distance }));
  };
  // Answers a function that reads the one rebuilt model, so a test can ask for several bevels
  // without another edit.
  const bevelsWith = async (count: number) => {
    state().editFeatureParams("ring", { pattern: ring(count) });
    const { bodies, errors, warnings } = await settled();
    expect({ ...errors, ...warnings }).toEqual({});
    return (id: string): readonly Vec3[] =>
      bodies.flatMap(({ faces }) => faces.flatMap(({ key, centroid }) => (key.startsWith(`${id}:`) ? [centroid] : [])));
  };
  return { settled, bevel, bevelsWith };
}

it("keeps what is on all edges of a knob's grooves, or on its whole rim, when it gets more or fewer grooves", async () => {
  const { settled, bevel, bevelsWith } = await openGroovedKnob();
  // The limit of 19 keeps the arcs of the outer circle, at radius 20, and leaves out those of the
  // grooves, whose middles lie at 17.5.
  bevel("rim", 0.5, ([x, y, z]) => z === 12 && Math.hypot(x, y) > 19);
  // The knob is 12 high, so upright edges have their middle at z = 6. Each groove has two of them,
  // hence 12 for six grooves.
  bevel("sides", 0.3, ([x, y, z]) => z === 6 && Math.hypot(x, y) > 19);
  await settled();
  const numbersWith = async (count: number) => {
    const bevels = await bevelsWith(count);
    return { rim: bevels("rim").length, sides: bevels("sides").length };
  };
  expect(await numbersWith(6)).toEqual({ rim: 6, sides: 12 });
  expect(await numbersWith(3)).toEqual({ rim: 3, sides: 6 });
  expect(await numbersWith(4)).toEqual({ rim: 4, sides: 8 });
});

// Three grooves across the top leave four pieces of it, and the shell is open at each. With
// another count a new piece has to be opened too.
it("keeps a shell open at all pieces of its top when grooves across that get more or fewer", async () => {
  const pattern = { kind: "linear", ...row("X", 3), spacing: 12 };
  const { state, settled } = await openDocument([
    plateOf(40),
    extrudeStep("plate", "outline", { distance: 20 }),
    sketchStep("across", rectangle([5, -5], 4, 50), onXY(15)),
    extrudeStep("groove", "across"),
    stepOf("pattern", "row", { bodyIds: ["body:groove"], pattern }),
    stepOf("boolean", "cut", {
      operation: "subtract",
      targetBodyId: BODY,
      toolBodyIds: ["body:groove", "body:row:1", "body:row:2"],
    }),
  ]);
  const grooved = await settled();
  const tops = grooved.bodies.flatMap((body) => body.faces.filter(({ centroid: [, , z] }) => z === 20));
  const faces = tops.map(({ key }) => faceRef(grooved, BODY, key));
  state().addFeature(stepOf("shell", "hollow", { bodyId: BODY, faces, thickness: 1 }));
  await settled();
  const ceilingsWith = async (count: number) => {
    state().editFeatureParams("row", { pattern: { ...pattern, count } });
    const { bodies, errors, warnings } = await settled();
    const keys = bodies.flatMap((body) => body.faces.map(({ key }) => key));
    // A piece of the top that was missed would get an inner ceiling, whose key begins like this.
    // None may be left, while the rims are one more than the grooves.
    const closed = keys.filter((key) => key.startsWith("hollow:inner:plate:end"));
    const rims = keys.filter((key) => key.startsWith("plate:end"));
    return { closed: closed.length, rims: rims.length, ...errors, ...warnings };
  };
  expect(await ceilingsWith(4)).toEqual({ closed: 0, rims: 5 });
  expect(await ceilingsWith(2)).toEqual({ closed: 0, rims: 3 });
  expect(await ceilingsWith(3)).toEqual({ closed: 0, rims: 4 });
});

// Only the first half has the pattern; the mirrored half gets its notches from it. The rim
// therefore changes on both sides of the joined part at once.
it("keeps a bevel on the whole rim of a part joined with its mirror image when their notches get more or fewer", async () => {
  const tools = ["body:groove", "body:grooves:1", "body:grooves:2"];
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 150, depth: 20, height: 5, center: [30, 0, 0] }),
    primitiveStep("groove", "cylinder", { radius: 3, height: 30, center: [0, -10, 0] }),
    stepOf("pattern", "grooves", {
      bodyIds: ["body:groove"],
      pattern: { kind: "linear", ...row("X", 3), spacing: 12 },
    }),
    stepOf("boolean", "grooved", { operation: "subtract", targetBodyId: BODY, toolBodyIds: tools }),
    stepOf("mirror", "m", { bodyIds: [BODY], plane: { kind: "plane", plane: "XZ", offset: 10 }, keepOriginal: true }),
    stepOf("boolean", "joined", { operation: "union", targetBodyId: BODY, toolBodyIds: ["body:m:0"] }),
  ]);
  const joined = await settled();
  const rims = joined.bodies.flatMap((body) => body.edges.filter(({ midpoint }) => midpoint[2] === 5));
  const edges = rims.map(({ key }) => edgeRefAt(joined, BODY, key, "exact"));
  state().addFeature(stepOf("chamfer", "rim", { edges, distance: 0.4 }));
  await settled();
  for (const count of [5, 2, 3]) {
    state().editFeatureParams("grooves", { pattern: { kind: "linear", ...row("X", count), spacing: 12 } });
    // oxlint-disable-next-line no-await-in-loop -- each edit follows from the one before
    const { bodies, errors, warnings } = await settled();
    const bevels = bodies.flatMap(({ faces }) => faces.filter(({ key }) => key.startsWith("rim:")));
    // On each long side `count` notches make as many arcs and one more straight piece. The two
    // short sides add one edge each, so five notches give 2 × (5 + 6) + 2 = 24.
    expect({ ...errors, ...warnings, bevels: bevels.length }).toEqual({ bevels: 2 * (2 * count + 2) });
  }
});

/** How far round the knob it lies from the middle of the nearest groove, in degrees. */
const fromGroove = ([x, y]: Vec3, count: number): number => {
  // Measures the angle in steps from groove to groove. With four grooves a point at 97 degrees
  // lies at about 1.08 steps, so it is 0.08 past the nearest groove, or 7 degrees. The sign tells
  // on which side of the groove it lies.
  const turns = (Math.atan2(y, x) / (2 * Math.PI)) * count;
  return Math.round(((turns - Math.round(turns)) * 360) / count);
};

it("keeps a bevel on the same one of the two edges of each groove when a knob gets more or fewer", async () => {
  const { settled, bevel, bevelsWith } = await openGroovedKnob();
  // A groove of radius 2.5 meets the knob's circle of radius 20 about 7.2 degrees from its middle,
  // so its two edges give 7 and −7. Asking for 7 chooses the same side at each groove.
  bevel("left", 0.3, (at) => at[2] === 6 && fromGroove(at, 4) === 7);
  await settled();
  const placesWith = async (count: number) => (await bevelsWith(count))("left").map((at) => fromGroove(at, count));
  // The middle of the bevel lies a little further from the groove than the edge did, hence 8. A
  // bevel on the wrong edge would show as a negative number.
  expect(await placesWith(6)).toEqual([8, 8, 8, 8, 8, 8]);
  expect(await placesWith(3)).toEqual([8, 8, 8]);
  expect(await placesWith(4)).toEqual([8, 8, 8, 8]);
});

// The pockets are 5 apart, so the third has its floor around x = 10 at z = 2. A count of 2 removes
// it together with the face that the sketch lies on.
it("tells that a sketch stays in place while the copy with its face is gone", async () => {
  const { state, settled } = await openDocument([
    primitiveStep("plate", "box", { width: 60, depth: 20, height: 5 }),
    sketchStep("s", rectangle([-2, -2], 4, 4), onXY(2)),
    extrudeStep("pocket", "s"),
    stepOf("pattern", "pockets", { bodyIds: ["body:pocket"], pattern: { kind: "linear", ...row("X", 3) } }),
    stepOf("boolean", "cut", {
      operation: "subtract",
      targetBodyId: BODY,
      toolBodyIds: ["body:pocket", "body:pockets:1", "body:pockets:2"],
    }),
  ]);
  const { bodies } = await settled();
  // Finds the floor by its rounded middle, as the keys of the three floors don't show which is the
  // third.
  const floors = bodies.flatMap(({ faces }) =>
    faces.filter(({ centroid }) => centroid.map(Math.round).join() === "10,0,2"),
  );
  const face = faceRef(state().evaluation, BODY, floors[0]?.key ?? "");
  state().addFeature(sketchStep("pin", circles([10, 0, 1]), { kind: "face", face }));
  await settled();
  const warningsWith = async (count: number) => {
    state().editFeatureParams("pockets", { pattern: { kind: "linear", ...row("X", count) } });
    return (await settled()).warnings;
  };
  expect(await warningsWith(2)).toEqual({ pin: expect.stringContaining("Stays where it was drawn") });
  // With the third pocket back, the sketch finds its face again, and the warning must not linger.
  expect(await warningsWith(3)).toEqual({});
});
