/*
 * Runs the repair of lost references from end to end: steps that name absent things are loaded, a
 * repair is started, picks are applied, and the session is compared with the evaluation. The
 * document store, the kernel and the repair session are shared by all cases, so each case loads
 * its own document before it starts a repair. Picks go through helpers that let the kernel finish
 * and the store settle, because the session moves on only when a new evaluation arrives.
 */
import { beforeAll, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { polyline } from "#test/support/kernel/profile-steps.ts";
import type { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { circles, extrudeStep, faceRef, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { arc, writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { applyReferenceRepair, startReferenceRepair } from "./repair-actions.ts";
import { referenceRepairDatums } from "./repair-datums.ts";
import { referenceRepairStore } from "./repair-store.ts";

const state = documentStore.getState;
const session = () => referenceRepairStore.getState().session;
/**
 * A block of 20 by 30 by 10, so its volume is 6000 and only its upright edges are 10 long. Most
 * expected numbers below follow from this.
 */
const BLOCK = [sketchStep("s", rectangle([0, 0], 20, 30)), extrudeStep("e", "s")];
let kernel: ScriptedKernel;

beforeAll(async () => {
  registerDocumentModel();
  kernel = await openModelKernel();
  state().attachKernel(kernel);
});

/**
 * The work has already begun when it arrives here. It is handed back only after the kernel has
 * finished, as a repair itself waits for the store to settle.
 */
async function settled<Answer>(work: Answer): Promise<Answer> {
  await kernel.finishAll();
  await state().whenSettled();
  return work;
}

/**
 * `settled` is typed as a promise of a promise here; `then(Boolean)` flattens the type and leaves
 * the answer as it is.
 */
const pick = (item: SelectionItem): Promise<boolean> => settled(applyReferenceRepair(item)).then(Boolean);

/**
 * The midpoint lies far outside the block and the key names nothing in it, so neither can lead to
 * a real edge. Without a direction the lost edge counts as a circle.
 */
const lostEdge = (key: string, direction: unknown) => ({
  bodyId: "body:e",
  key,
  signature: { curve: direction ? "line" : "circle", midpoint: [90, 90, 90], length: 8, direction },
});

it("replaces a fillet's lost edges one by one, and ends although the fillet uses them up", async () => {
  const edges = [lostEdge("x:a|x:b", [0, 0, 1]), lostEdge("x:c|x:d", null)];
  await settled(
    state().loadDocument([...BLOCK, { id: "f", name: "F", kind: "fillet", suppressed: false, radius: 2, edges }]),
  );
  // The other edges are 20 or 30 long, which leaves the four upright ones.
  const upright = (state().evaluation.bodies[0]?.edges ?? []).filter(({ length }) => Math.abs(length - 10) < 1e-6);
  const edge = (index: number): SelectionItem => ({
    kind: "edge",
    bodyId: "body:e",
    edgeKey: upright[index]?.key ?? "",
  });

  // The extrude has nothing to repair and answers with a message; null means that the fillet's
  // repair has started.
  expect([startReferenceRepair("e"), startReferenceRepair("f")]).toEqual([
    "Every reference of this step resolves.",
    null,
  ]);
  // The first lost edge is a line, so its ghost is a single axis at the old midpoint, with size 4
  // for a length of 8.
  expect(referenceRepairDatums(state())).toMatchObject([
    { kind: "axis", center: [90, 90, 90], size: 4, state: "error" },
  ]);
  // A refused pick leaves the session open and only records the reason.
  expect([await pick({ kind: "body", bodyId: "body:e" }), session()?.problem]).toEqual([false, "Pick an edge."]);
  await pick(edge(0));
  // The first place is mended, so the session moves to index 1 and clears the problem, while
  // `total` keeps the count from the start.
  expect(session()).toMatchObject({ total: 2, problem: null, missing: { path: ["edges", 1] } });
  // The second lost edge has no direction, so its ghost is a point, drawn as three axes.
  expect(referenceRepairDatums(state())).toHaveLength(3);
  await pick(edge(1));
  // The finished fillet has rounded both edges away, so the model lacks them again. The session
  // still ends, because a step without an error is taken to miss nothing.
  expect([session(), state().evaluation.errors]).toEqual([null, {}]);
  // Rounding a square corner with radius 2 removes 4 - π of its area, over a height of 10. Two
  // edges take away about 17.17, which leaves about 5982.83.
  expect(state().evaluation.bodies[0]?.volume).toBeCloseTo(6000 - 2 * 10 * (4 - Math.PI), 3);
});

it("asks only for the edges that a fillet has lost, not for one that a later step has used up", async () => {
  await settled(state().loadDocument(BLOCK));
  const upright = (state().evaluation.bodies[0]?.edges ?? []).filter(({ length }) => Math.abs(length - 10) < 1e-6);
  // These references are taken from the plain block, before the fillet or the bevel exists, so
  // they are real ones.
  const [first, second] = upright.map(({ key }) => edgeRefAt(state().evaluation, "body:e", key));
  const edges = [lostEdge("x:a|x:b", [0, 0, 1]), first, lostEdge("x:c|x:d", null)];
  const fillet = { id: "f", name: "F", kind: "fillet", suppressed: false, radius: 2, edges };
  // The bevel works on `first` as well. As the fillet fails, the bevel is what removes that edge
  // from the final body, and the fillet must not be blamed for losing it.
  const bevel = { id: "b", name: "B", kind: "chamfer", suppressed: false, distance: 1, edges: [first, second] };
  await settled(state().loadDocument([...BLOCK, fillet, bevel]));
  expect(startReferenceRepair("f")).toBeNull();
  // Three edges are listed, but only the two made by `lostEdge` count.
  expect(session()?.total).toBe(2);
});

it("asks which piece is meant of an edge that a slot now divides in the middle", async () => {
  await settled(state().loadDocument(BLOCK));
  // The upper front edge runs from x = 0 to x = 20, hence the midpoint at 10.
  const front = state().evaluation.bodies[0]?.edges.find(({ midpoint }) => midpoint.join() === "10,0,10");
  const edge = edgeRefAt(state().evaluation, "body:e", front?.key ?? "");
  const slot = extrudeStep("c", "n", { operation: "cut", targetBodyId: "body:e" });
  const axis = { id: "x", name: "X", kind: "constructionAxis", suppressed: false, definition: { kind: "edge", edge } };
  // The slot spans x = 8 to 12 and cuts through the front. The edge is left as two pieces, 0 to 8
  // and 12 to 20, with midpoints at 4 and 16.
  await settled(state().loadDocument([...BLOCK, sketchStep("n", rectangle([8, -1], 4, 6)), slot, axis]));
  expect(state().evaluation.errors).toEqual({ x: expect.stringContaining("now matches 2 edges") });

  expect(startReferenceRepair("x")).toBeNull();
  // This is the right-hand piece; the axis must end up at its midpoint.
  const piece = state().evaluation.bodies[0]?.edges.find(({ midpoint }) => midpoint.join() === "16,0,10");
  await pick({ kind: "edge", bodyId: "body:e", edgeKey: piece?.key ?? "" });
  expect([session(), state().evaluation.errors]).toEqual([null, {}]);
  expect(state().evaluation.datums).toMatchObject([{ center: [16, 0, 10] }]);
});

it("asks for another face for the holes in a side that has become round", async () => {
  await settled(state().loadDocument(BLOCK));
  const face = faceRef(state().evaluation, "body:e", "e:side:0:line1");
  const placements = [{ kind: "point", u: 15, v: 5 }];
  const hole = { holeType: "simple", diameter: 3, extent: { kind: "blind", depth: 4 }, face, placements };
  await settled(state().addFeature({ id: "h", name: "H", kind: "hole", suppressed: false, ...hole }));
  // Takes the straight `line1` out of the outline, so that an arc with the same id can stand in
  // its place. The arc is centred halfway along the 30 long side that carries the hole.
  const { points, curves: { line1: _side, ...curves } = {} } = rectangle([0, 0], 20, 30);
  const sketch = writtenSketch({
    points: { ...points, c: [20, 15] },
    curves: { ...curves, line1: arc("c", "corner1", "corner2") },
  });
  await settled(state().editFeatureParams("s", { ...sketch }));
  expect(startReferenceRepair("h")).toBeNull();
  // The side over `line0` is still flat, so the hole can move there.
  await pick({ kind: "face", bodyId: "body:e", faceKey: "e:side:0:line0" });
  expect([session(), state().evaluation.errors]).toEqual([null, {}]);
});

it("puts a sketch on another face, and has its projected outline follow that face", async () => {
  await settled(state().loadDocument(BLOCK));
  const top = faceRef(state().evaluation, "body:e", "e:end:0");
  // Same face, but on a body that doesn't exist, so the reference can't resolve.
  const lost = { ...top, bodyId: "body:gone" };
  const projections = [
    { id: "j1", source: { kind: "face", ref: lost }, entities: ["line0", "line1", "line2", "line3"] },
  ] as const;
  const plane = { kind: "face", face: lost } as const;
  await settled(state().addFeature(sketchStep("outline", rectangle([0, 0], 5, 5), plane, { projections })));

  // The lost face is named twice, as the sketch's plane and as the source of its projection. Each
  // place takes its own pick, the plane first.
  expect(startReferenceRepair("outline")).toBeNull();
  const item = { kind: "face", bodyId: "body:e", faceKey: top.key } as const;
  await pick(item);
  expect(session()?.missing.path.slice(0, 2)).toEqual(["projections", 0]);
  await pick(item);
  // Warnings are compared here, not errors, as a sketch goes on working when a projection has lost
  // its source.
  expect([session(), state().evaluation.warnings]).toEqual([null, {}]);
  // An area of 600 is the 20 by 30 top face. The outline was drawn as 5 by 5, so 25 would mean
  // that the projection hadn't followed.
  expect(state().evaluation.sketches[1]?.profiles[0]?.area).toBeCloseTo(600);
});

it("drops a lost body when the pick is one that the step lists already", async () => {
  const pattern = { kind: "linear", direction: { kind: "world", axis: "X" }, count: 3, spacing: 30 };
  const bodyIds = ["body:e", "body:gone"];
  await settled(
    state().loadDocument([...BLOCK, { id: "p", name: "P", kind: "pattern", suppressed: false, bodyIds, pattern }]),
  );
  expect(startReferenceRepair("p")).toBeNull();
  await pick({ kind: "body", bodyId: "body:e" });
  // Writing `body:e` a second time would list it twice, so the lost entry is removed instead. One
  // body patterned with a count of 3 gives 3 bodies.
  expect([session(), state().evaluation.errors, state().evaluation.bodies.length]).toEqual([null, {}, 3]);
});

it("gives an extrude another profile, and writes nothing to a place that the step has lost meanwhile", async () => {
  const extent = { kind: "toObject", target: { kind: "body", bodyId: "body:gone" } } as const;
  // Two references are missing: the profile, which is asked for first, and the body that the
  // extrude should reach.
  await settled(state().loadDocument([...BLOCK, extrudeStep("g", "gone", { extent })]));
  startReferenceRepair("g");
  await pick({ kind: "sketchProfile", featureId: "s" });
  expect(session()?.missing.path).toEqual(["extent", "target", "bodyId"]);
  // Takes away the very place that the session is asking about. The pick that follows must not
  // bring the extent back.
  await settled(state().editFeatureParams("g", { extent: undefined }));
  expect([await pick({ kind: "body", bodyId: "body:e" }), session()]).toEqual([false, null]);
  // The step equals a plain extrude of `s`: the first repair is kept and nothing of the refused
  // pick was written.
  expect(state().features[2]).toEqual(extrudeStep("g", "s"));
});

const upright = { kind: "plane", plane: "XZ", offset: 0 } as const;
const common = { id: "g", name: "G", suppressed: false };
const sweep = { ...common, kind: "sweep", profile: { kind: "sketch", featureId: "ring" }, operation: "new" };
const rib = { ...common, kind: "rib", thickness: 3, flip: false };

// Each row holds a label, the fields of a step with a lost reference, the pick, and the fields
// expected afterwards. The kept `line0` of the first row shows that a pick in the same sketch adds
// to the curves; a pick in another sketch starts a new list.
it.each<[string, lost: object, SelectionItem, mended: object]>([
  [
    "one curve of a path",
    { ...sweep, path: { kind: "sketchCurves", featureId: "way", curves: ["line0", "gone"] } },
    { kind: "sketchCurve", featureId: "way", entityId: "line1" },
    { path: { kind: "sketchCurves", featureId: "way", curves: ["line0", "line1"] } },
  ],
  [
    "the sketch of a path",
    { ...sweep, path: { kind: "sketchCurves", featureId: "gone", curves: ["line7"] } },
    { kind: "sketchCurve", featureId: "way", entityId: "line0" },
    { path: { kind: "sketchCurves", featureId: "way", curves: ["line0"] } },
  ],
  [
    "the outline that a path follows",
    { ...sweep, path: { kind: "sketch", featureId: "gone", region: "r" } },
    { kind: "sketchProfile", featureId: "frame" },
    { path: { kind: "sketch", featureId: "frame" } },
  ],
  [
    "the line of a rib",
    { ...rib, sketchId: "way", entityIds: ["gone"] },
    { kind: "sketchCurve", featureId: "slope", entityId: "line0" },
    { sketchId: "slope", entityIds: ["line0"] },
  ],
])("replaces %s", async (_, lost, item, mended) => {
  // An L with arms 4 thick. The `slope` line runs from (30, 4) to (4, 30), so its ends meet the
  // inner sides of both arms, as the rib needs.
  const corner = polygon([0, 0], [40, 0], [40, 4], [4, 4], [4, 40], [0, 40]);
  await settled(
    state().loadDocument([
      sketchStep("ring", circles([0, 0, 1])),
      sketchStep("way", polyline([0, 0], [0, 20], [20, 20]), upright),
      sketchStep("frame", rectangle([0, -5], 20, 30), upright),
      sketchStep("s", corner),
      extrudeStep("e", "s", { symmetric: true }),
      sketchStep("slope", polyline([30, 4], [4, 30])),
      { ...common, kind: "", ...lost },
    ]),
  );
  // Makes sure that the setup is sound: only the step under repair fails.
  expect(Object.keys(state().evaluation.errors)).toEqual(["g"]);
  expect(startReferenceRepair("g")).toBeNull();
  // Else the sketch would be hidden, as the step uses it.
  const shown = JSON.stringify(lost).includes('"way"') ? [{ kind: "sketchProfile", featureId: "way" }] : [];
  // Starting clears the selection and then selects the sketch that the step already uses, if it
  // exists. That holds for the first and last rows, which name `way`.
  expect(state().selection).toEqual(shown);
  await pick(item);
  expect([session(), state().evaluation.errors]).toEqual([null, {}]);
  expect(state().features.at(-1)).toMatchObject(mended);
});

// Each hole has radius 1 and goes through 10, so it removes 10π. Picking one circle gives two
// holes with the surviving `circle0`; picking the sketch adds `circle1` and `circle2`, which gives
// three.
it.each<[string, SelectionItem, volume: number]>([
  ["another circle", { kind: "sketchCurve", featureId: "spots", entityId: "circle2" }, 6000 - 2 * 10 * Math.PI],
  ["all that its sketch has left", { kind: "sketchProfile", featureId: "spots" }, 6000 - 3 * 10 * Math.PI],
])("drills a hole whose point was deleted at %s", async (_, item, volume) => {
  await settled(state().loadDocument([...BLOCK, sketchStep("spots", circles([4, 4, 1], [10, 4, 1], [10, 20, 1]))]));
  const hole = {
    ...common,
    kind: "hole",
    face: faceRef(state().evaluation, "body:e", "e:end:0"),
    placements: ["circle0", "gone"].map((entityId) => ({ kind: "sketchPoint", featureId: "spots", entityId })),
    holeType: "simple",
    diameter: 2,
    extent: { kind: "through" },
  };
  await settled(state().addFeature(hole));
  expect(startReferenceRepair("g")).toBeNull();
  // A body names no sketch, so it offers no places for holes.
  expect([await pick({ kind: "body", bodyId: "body:e" }), session()?.problem]).toEqual([
    false,
    "Pick a circle, or a sketch with points.",
  ]);
  await pick(item);
  expect([session(), state().evaluation.errors]).toEqual([null, {}]);
  expect(state().evaluation.bodies[0]?.volume).toBeCloseTo(volume, 3);
});

it("names the step that makes another one fail", async () => {
  const frame = { origin: [0, 0, 9], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] };
  const plane = { kind: "construction", featureId: "gone", frame };
  await settled(
    state().loadDocument([{ ...sketchStep("s", rectangle([0, 0], 2, 2)), name: "Lid", plane }, extrudeStep("g", "s")]),
  );
  // The extrude's own profile is in the document, so it has nothing to replace. The message points
  // to the sketch that it depends on, by name.
  expect(startReferenceRepair("g")).toMatch('Fix "Lid" first');
  expect(startReferenceRepair("s")).toBeNull();
});

it("takes no profile that is drawn only after the step, and says so", async () => {
  const [late, lost] = [sketchStep("late", rectangle([0, 0], 2, 2)), extrudeStep("g", "gone")];
  await settled(state().loadDocument([lost, late]));
  startReferenceRepair("g");
  const profile = { kind: "sketchProfile", featureId: "late" } as const;
  // The profile exists, but a step can't build on one that follows it in the list.
  expect([await pick(profile), session()?.problem]).toEqual([
    false,
    `"${late.name}" comes after this step in the History: drag it before this one first.`,
  ]);
  // Swaps the two steps. The session outlives the change, and the same pick is now accepted.
  await settled(state().commitDocumentChange([late, lost]));
  expect([await pick(profile), session()]).toEqual([true, null]);
});

// Loading the same features again keeps the step, yet the session ends because the document
// generation has changed. Bringing the sketch back ends it because nothing is missing any more.
it.each([
  ["its step", () => state().deleteFeature("g")],
  ["its project", () => state().loadDocument(state().features)],
  ["the return of what was missing", () => state().setSuppressed("s", false)],
])("starts for a suppressed sketch, and ends with %s", async (_, end) => {
  // A suppressed sketch yields no profile, so the extrude misses it although it is still in the
  // document.
  await settled(
    state().loadDocument([{ ...sketchStep("s", rectangle([0, 0], 2, 2)), suppressed: true }, extrudeStep("g", "s")]),
  );
  expect(startReferenceRepair("g")).toBeNull();
  await settled(end());
  expect(session()).toBeNull();
});
