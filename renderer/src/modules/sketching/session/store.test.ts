/*
 * Drives the sketch session through its store as a user would, with clicks, typed values, drags,
 * undo and Finish, and compares the solved sketch with what reaches the document. Each test starts
 * with a new sketch on the XZ plane; a test that needs another plane, face or step begins again.
 * Edits are queued, so a test awaits them before it reads a result, and leaves one unawaited where
 * the next call has to meet work that is still under way. Ids such as p1, l1 and m1 follow the
 * order of drawing, so another click in a test shifts the ids that it expects.
 */
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { beforeEach, describe, expect, it, onTestFinished } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { documentStore } from "#store/document/document-store.ts";
import { acquireLease, releaseLease, runUnderLease } from "#store/edit-lease.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { draw, drawPlate, model, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { click, clickCurve, ENTER, typed } from "#test/support/sketch/tool-events.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { setBundledFontLoader } from "../fonts/load-font.ts";

import { sketchSessionStore } from "./store.ts";

withSketching();
/**
 * Resolved from the installed package and read from disk, so that texts get their outlines from a
 * font file here too.
 */
const FONT_FILE = createRequire(import.meta.url).resolve("@fontsource/inter/files/inter-latin-400-normal.woff");
setBundledFontLoader(() => readFile(FONT_FILE));
beforeEach(() => void sketching().begin({ plane: "XZ" }));

/**
 * Rounding hides what the solver leaves in the last digits. Adding 0 turns -0 into 0, which
 * toEqual tells apart: -1e-9 is rounded to "-0.000000" and would be read as -0.
 */
const place = (id: string) => pointOf(entityMap(session().sketch), id)?.map((x) => Number(x.toFixed(6)) + 0);
const kinds = () => session().sketch.constraints.map(({ kind }) => kind);
/**
 * Enter ends the chain of lines, so that the next one does not start at this end.
 */
const line = (from: Vec2, to: Vec2) => draw("line", click(from), click(to), ENTER);
/**
 * From corner to corner of the 40 by 20 plate. Its width and height determine this length already,
 * so it is one dimension too many.
 */
const measureDiagonal = () => draw("dimension", click([0, 0], { pointId: "p1" }), click([40, 20], { pointId: "p3" }));

/**
 * The id is read first, because finishing takes the session away. The wait lets the reopened
 * sketch be solved before a test looks at it.
 */
async function reopen(): Promise<string> {
  const { featureId } = session();
  await sketching().finish();
  sketching().begin({ featureId });
  await sketching().whenIdle();
  return featureId;
}

it("makes a rectangle of a trapezoid with equal legs", async () => {
  await draw(
    "line",
    click([0, 0]),
    click([40, 0], { horizontal: true }),
    click([32, 20]),
    click([8, 20], { horizontal: true }),
    click([0, 0], { pointId: "p1" }),
  );
  sketching().select(["l2", "l4"]);
  await sketching().applyConstraint("equal");
  sketching().select(["l1", "l4"]);
  await sketching().applyConstraint("perpendicular");
  // Four points have eight coordinates. Two level sides, the equal legs and the right angle take
  // one each, which leaves 4: the place, the width and the height.
  expect([session().problem, session().dof]).toEqual([null, 4]);
  // The line that was selected first is kept.
  expect([place("p1"), place("p2")]).toEqual([
    [0, 0],
    [40, 0],
  ]);
  expect([place("p3")?.[0], place("p4")?.[0]]).toEqual([40, 0]);
});

it("leaves the start of an outline on the edge where it was clicked, when closing turns the last side level", async () => {
  // The first side leans by 1 in 14, so its length of 14 rises only about 13.96. Going down 13.9
  // ends about 0.06 above the start, and the level closing side has to move that last point
  // instead of the first.
  await draw(
    "line",
    click([20, 0]),
    typed("length", 14, [21, 14]),
    typed("length", 11, [33, 14], { horizontal: true }),
    typed("length", 13.9, [33, 0], { vertical: true }),
    click([20, 0], { pointId: "p1", horizontal: true }),
  );
  expect([place("p1"), place("p4")?.[1], kinds()]).toEqual([[20, 0], 0, ["horizontal", "vertical", "horizontal"]]);
});

const resize = (value: number) => sketching().setDimension("m1", String(value));

it("sets sizes back after the sketch was saved, and leaves in place what was drawn since", async () => {
  await drawPlate();
  const drawn = session().sketch.entities;
  await resize(60);
  await reopen();
  await resize(40);
  // 40 is the width that was drawn, so going to 60 and back across a save has to give the same
  // coordinates again.
  expect(session().sketch.entities).toEqual(drawn);

  await resize(60);
  await reopen();
  // This line starts at the corner of the widened plate but names no point of it, so it is not
  // joined to the plate.
  await line([60, 0], [80, 5]);
  await reopen();
  const { entities } = session().sketch;
  await resize(50);
  await resize(60);
  expect(session().sketch.entities).toEqual(entities);
});

it("spaces a pattern anew from where it starts", async () => {
  await draw("circle", click([5, 0]), click([8, 0]));
  sketching().select(["c1"]);
  await draw("pattern", click([45, 0]));
  const [spacing] = session().sketch.dimensions;
  await sketching().setDimension(spacing?.id ?? "", "15");
  // The copies are at 5 + 15n for n from 0 to 2: the first centre stays and the others come
  // closer.
  expect(["p1", "p2", "p3"].map(place)).toEqual([
    [5, 0],
    [20, 0],
    [35, 0],
  ]);
  // The start has to stay without a constraint that pins it, which the user would otherwise find
  // in the sketch.
  expect(kinds()).not.toContain("fixed");
});

it.each(["pattern", "mirror"] as const)(
  "asks the %s tool's user what to copy while only a dimension is selected, as one is once it was placed",
  async (name) => {
    await drawPlate();
    sketching().select(["m1"]);
    sketching().setTool(name);
    await sketching().whenIdle();
    // A dimension is nothing to copy. If m1 were taken for the geometry, the tool would skip the
    // step that asks for it.
    expect(session().tool).toMatchObject({ kind: name, ids: [], step: "geometry" });
  },
);

it("is drawn, undone on its own, finished as one step and opened again", async () => {
  await draw(
    "line",
    click([0, 0], { pointId: "origin" }),
    typed("length", 30, [5, 0], { horizontal: true }),
    typed("length", 10, [30, 5], { vertical: true }),
    click([0, 0], { pointId: "p1" }),
  );
  // Four clicks make three steps, because the first only sets the start. Closing the outline ends
  // the chain, so no last point is left to go on from.
  expect(session()).toMatchObject({ dof: 0, past: { length: 3 }, tool: { lastPointId: null } });
  model().undo();
  model().undo();
  model().redo();
  await sketching().whenIdle();
  // Three steps less two undone plus one redone are 2. While a sketch is open, the model's undo
  // and redo work on its steps and not on those of the document.
  expect([session().past.length, model().history]).toEqual([2, { canUndo: true, canRedo: true }]);
  await sketching().setDimension("m2", "d1 / 2");
  // d1 is 30, so the height becomes 15. A new edit drops what could be redone, and the document
  // has no step yet, since the session works on a copy.
  expect([place("p3"), model().history.canRedo, model().features]).toEqual([[30, 15], false, []]);

  const featureId = await reopen();
  expect(model().features).toMatchObject([{ id: featureId, name: "Sketch 1", plane: { plane: "XZ" } }]);
  expect(session()).toMatchObject({ isNew: false, dof: 0, tool: { kind: "select" } });
  // The document has a step to undo by now, but the reopened sketch starts with a history of its
  // own, which is empty.
  expect([sketching().camera?.mode, model().history.canUndo]).toEqual(["enter", false]);
  await sketching().finish();
  // Finishing without a change added no step, so a single undo takes away the sketch as a whole.
  model().undo();
  expect(model().features).toEqual([]);
});

it("offers undo and redo of a curve that is still being solved", async () => {
  // Settles as soon as the store reports a solve, so that the undo below comes in the middle of
  // it. The subscription ends with the test.
  const isSolving = new Promise<void>((resolve) =>
    onTestFinished(sketchSessionStore.subscribe((state) => state.session?.solving && resolve())),
  );
  // Awaiting the line here would let the solver finish, and nothing would be left to undo in
  // mid-solve.
  void line([0, 0], [5, 5]);
  await isSolving;
  expect(model().history).toEqual({ canUndo: true, canRedo: false });
  model().undo();
  // The undo is only waiting at this point, yet a redo is offered at once. Undo is no longer
  // offered when the queue has settled.
  expect(model().history).toEqual({ canUndo: true, canRedo: true });
  await sketching().whenIdle();
  expect([session().sketch.entities, model().history]).toEqual([[], { canUndo: false, canRedo: true }]);
});

it("leaves nothing of an empty sketch, nor an undone step's notice", async () => {
  await line([0, 0], [5, 5]);
  // No point is selected, so this is refused with a notice; the undo has to clear that along with
  // the line.
  await sketching().disconnectSelection();
  expect(session().notice).toMatch(/^Select a point/u);
  model().undo();
  await sketching().whenIdle();
  expect(session().notice).toBeNull();
  await sketching().finish();
  // A new sketch without entities is closed without a step in the document.
  expect([sketching().session, model().features, model().history.canUndo]).toEqual([null, [], false]);
});

it("steps back with Escape, after the clicks that came before it", async () => {
  await drawPlate();
  await measureDiagonal();
  sketching().select(["l1"]);
  // Each Escape takes back one thing: first the tool, while the problem stays, then the problem,
  // then the selection. The session is kept after each press because the next one changes it.
  const states = [1, 2, 3].map(() => sketching().escape() && session());
  expect(states).toMatchObject([
    { tool: { kind: "select" }, problem: {} },
    { problem: null, selection: ["l1"] },
    { selection: [] },
  ]);
  sketching().clearSelection();
  // Neither the line nor the two Escapes wait for the solver. The second Escape finishes the
  // sketch, which must still contain the line.
  void line([50, 0], [60, 9]);
  sketching().escape();
  sketching().escape();
  await sketching().whenIdle();
  // The plate has four points and four lines, the line two points and itself.
  expect(model().features).toMatchObject([{ entities: { length: 8 + 3 } }]);
});

it("goes on from a line with a tangent arc", async () => {
  // The arc is asked for before the line is solved. It starts where the line ends, so it needs
  // only one click.
  void draw("line", click([0, 0]), click([10, 0]));
  await draw("arc", click([10, 8]));
  // The arc leaves (10, 0) along the level line, so its centre is straight above. Ending at (10,
  // 8) makes 8 the diameter and puts the centre at (10, 4).
  expect([kinds(), place("p4")]).toEqual([
    ["horizontal", "tangent"],
    [10, 4],
  ]);
});

describe("what conflicts", () => {
  beforeEach(drawPlate);

  it("refuses a dimension too many, marks what determines it and offers a reference", async () => {
    const { sketch } = session();
    await measureDiagonal();
    // Compared by identity: a refused edit keeps the very same sketch object, not an equal one.
    expect(session().sketch).toBe(sketch);
    expect(session().problem).toMatchObject({
      message:
        "Over-constrained — already determined by other constraints: d3. Add it as a reference dimension instead?",
      ids: expect.arrayContaining(["m1", "m2"]),
    });
    expect(await sketching().acceptOffer()).toBe(true);
    await sketching().setDimension("m1", "15");
    // With the width at 15 and the height at 20 the diagonal is 25. It follows the other two,
    // which is why making it drive again is refused below.
    expect(session().sketch.dimensions[2]).toMatchObject({ driven: true, value: expect.closeTo(25) });
    expect(session()).toMatchObject({ problem: null, tool: { first: null } });
    expect(await sketching().toggleReference("m3")).toBe(false);
  });

  it("withdraws the offer when the sketch changes", async () => {
    await measureDiagonal();
    // The plate was one step, so this undo empties the sketch, and the offered edit was made for
    // the sketch before it.
    model().undo();
    expect([await sketching().acceptOffer(), session().sketch.entities]).toEqual([false, []]);
  });

  it("keeps the last valid sketch", async () => {
    const { sketch } = session();
    sketching().select(["l1", "l2"]);
    // The two sides are held at 40 and 20, so they can't be made equal.
    await sketching().applyConstraint("equal");
    expect(session().problem?.message).toMatch(/these constraints conflict: .*d1.*\. The last valid sketch is kept\.$/);
    // An unknown name in a formula is a problem of the dimension itself, so only m1 is marked.
    expect([await sketching().setDimension("m1", "nothing + 1"), session().problem?.ids]).toEqual([false, ["m1"]]);
    expect([await sketching().applyConstraint("coincident"), session().sketch]).toEqual(["Select two points.", sketch]);
  });

  it("drops what it added on its own", async () => {
    const before = kinds();
    // The hint asks for a level line between two corners of different height. That constraint is
    // optional and is left out, while the line itself is kept.
    await draw("line", click([0, 0], { pointId: "p1" }), click([40, 20], { pointId: "p3", horizontal: true }));
    sketching().select(["p3"]);
    await sketching().applyConstraint("fixed");
    // The plate, the line and the constraint are three accepted steps.
    expect([kinds(), session().past.length, session().problem]).toEqual([before, 3, null]);
  });
});

it.each([
  ["first", "p1", "p3"],
  ["last", "p3", "p1"],
] as const)("keeps the %s selected entity in place, without counting it as fixed", async (keep, kept, moved) => {
  preferencesStore.getState().setPreference("constraintKeep", keep);
  await line([0, 0], [10, 3]);
  await line([2, 9], [7, 20]);
  const before = place(kept);
  sketching().select(["p1", "p3"]);
  await sketching().applyConstraint("coincident");
  // Both points end where the kept one was, so only the other has moved.
  expect([place(kept), place(moved), kinds()]).toEqual([before, before, ["coincident"]]);
  // Two free lines have eight coordinates, and joining two points takes two of them. The empty
  // list shows that the kept point can still move.
  expect(session()).toMatchObject({ dof: 6, determined: [] });
});

describe("a drag", () => {
  beforeEach(async () => {
    await line([0, 0], [10, 0]);
    sketching().beginDrag(["p2"]);
    // The moves are sent faster than they are solved; the last one, to (13, 5), is what has to
    // count.
    for (const x of [11, 12, 13]) sketching().drag([[x, 5]]);
  });

  it("ends where the pointer did, as one step, also when Finish follows at once", async () => {
    // Not awaited, so that Finish is asked for while the release is still being worked on.
    void sketching().endDrag();
    await reopen();
    expect(place("p2")).toEqual([13, 5]);
  });

  it("keeps an edit that was accepted meanwhile", async () => {
    // Lets the moves be solved first, so that the circle is accepted between the last move and the
    // release. Line, circle and drag then make three steps.
    await sketching().whenIdle();
    await draw("circle", click([30, 0]), click([35, 0]));
    await sketching().endDrag();
    expect([place("p2"), place("p3"), session().past.length, session().dragPreview]).toEqual([
      [13, 5],
      [30, 0],
      3,
      null,
    ]);
  });

  it("changes nothing in the next sketch", async () => {
    // This answer belongs to the sketch that the next call replaces, and must not reach the new
    // one.
    const released = sketching().endDrag();
    sketching().begin({ plane: "XY" });
    await released;
    expect(session()).toMatchObject({ sketch: { entities: [] }, dragPreview: null, solving: false });
  });
});

it("leaves no step after a drag that can't move anything", async () => {
  await drawPlate();
  sketching().beginDrag(["p3"]);
  sketching().drag([[56, 24]]);
  await sketching().endDrag();
  // Width and height determine the corner, so it stays at (40, 20), and the only step is the
  // plate.
  expect([place("p3"), session().past.length]).toEqual([[40, 20], 1]);
});

it("stays open while another writer holds the document", async () => {
  await drawPlate();
  const lease = acquireLease({ holder: "assistant", label: "An agent" });
  // Gives the lease back even if an expectation fails, since a lease left behind would block the
  // tests that follow.
  onTestFinished(() => releaseLease(lease?.id ?? ""));
  await sketching().finish();
  // The refused Finish keeps the session with its one step, and no other sketch can be opened over
  // it.
  expect([sketching().begin({ plane: "XY" }), session().past.length]).toEqual([false, 1]);
  releaseLease(lease?.id ?? "");
  await sketching().finish();
  expect(model().features).toHaveLength(1);
});

it("opens none while another writer holds the document, whether that is at work or not", async () => {
  await drawPlate();
  await sketching().finish();
  const [plate] = model().features;
  const lease = acquireLease({ holder: "external", label: "An agent" });
  onTestFinished(() => releaseLease(lease?.id ?? ""));
  const open = () => sketching().begin({ featureId: plate?.id });
  // The second attempt runs under the writer's own lease and is refused as well.
  expect([open(), await runUnderLease(lease?.id, async () => open()), sketching().session]).toEqual([
    false,
    false,
    null,
  ]);
});

it.each([
  ["its step", () => model().deleteFeature(session().featureId)],
  ["its project", () => model().loadDocument([])],
])("goes with %s", async (_what, remove) => {
  await drawPlate();
  // A step that can be deleted exists only after the sketch was finished once.
  await reopen();
  // Still being solved when the step or the project goes, so its late answer must not bring either
  // back.
  const drawing = line([50, 0], [60, 9]);
  remove();
  await drawing;
  expect([sketching().session, model().features]).toEqual([null, []]);
});

it("gives no dimension of a new sketch the name of a parameter", async () => {
  model().loadDocument([], { parameters: [{ id: "p", name: "d1", unit: "mm", value: 30 }] });
  sketching().begin({ plane: "XY" });
  await draw("circle", click([9, 9]), typed("diameter", 4));
  sketching().select(["c1"]);
  await sketching().deleteSelection();
  // The parameter has d1, so the circle's diameter got d2. No formula reads that name after the
  // deletion, so the plate may use it again.
  await drawPlate();
  await sketching().finish();
  expect(model().features).toMatchObject([{ dimensions: [{ name: "d2" }, { name: "d3" }] }]);
  expect(model().features[0]).not.toHaveProperty("reservedNames");
});

it("says that a formula reads a dimension where a parameter has got the same name", async () => {
  await drawPlate();
  await reopen();
  const { features } = model();
  model().loadDocument(features, { parameters: [{ id: "p", name: "d2", unit: "mm", value: 30 }] });
  sketching().begin({ featureId: features[0]?.id });
  await sketching().setDimension("m1", "d2 * 3");
  // The sketch's own d2 is 20, which gives 60; the parameter of that name would have given 90.
  expect(session().sketch.dimensions[0]).toMatchObject({ value: 60 });
  expect(session().notice).toMatch(/^"d2" is a dimension of this sketch here\./u);
  // A plain number reads no name, so the notice has to go.
  await sketching().setDimension("m1", "45");
  expect(session().notice).toBeNull();
});

it("gives a new dimension neither the name nor the place of a deleted one that a formula reads", async () => {
  await drawPlate();
  const { featureId } = session();
  await sketching().finish();
  model().addFeature({ ...extrudeStep("e", featureId, { distance: 20 }), distanceExpression: "Sketch1.d2" });
  sketching().begin({ featureId });
  sketching().select(["m2"]);
  await sketching().deleteSelection();
  // Here the extrusion still reads the deleted d2, so the new diameter is named d3. Otherwise the
  // formula would take 4 for 20 without a word.
  await draw("circle", click([9, 9]), typed("diameter", 4));
  await sketching().finish();
  const [sketch, extrude] = model().features;
  expect(sketch).toMatchObject({ dimensions: [{ name: "d1" }, { name: "d3" }] });
  expect(sketch).not.toHaveProperty("reservedNames");
  expect(extrude).toMatchObject({ distance: 20, distanceExpression: "Sketch1.d2" });
});

it("leaves the first hole open in what was extruded of the whole sketch, in one step of undo", async () => {
  await drawPlate();
  const { featureId } = session();
  await sketching().finish();
  model().addFeature(extrudeStep("e", featureId));
  const before = model().features;
  sketching().begin({ featureId });
  await draw("circle", click([9, 9]), typed("diameter", 4));
  await sketching().finish();
  // A profile without regions meant the whole sketch. Naming the plate's outline now leaves the
  // new circle out of the solid, so that it stays a hole.
  expect(model().features[1]).toMatchObject({ profile: { featureId, regions: ["l1+l2+l3+l4"] } });
  // The sketch and the profile changed together, so one undo has to bring back both.
  model().undo();
  expect(model().features).toEqual(before);
});

// The last column lists the regions that the profile should name afterwards; undefined stands for
// a profile that still names none.
it.each([
  ["keeps a disc", () => draw("circle", click([9, 9]), typed("diameter", 4)), undefined],
  ["keeps a letter, without that outline,", () => write("I"), ["t1.0"]],
])("%s that was extruded of the whole sketch when an outline is drawn around it", async (_what, drawInner, regions) => {
  await drawInner();
  const { featureId } = session();
  await sketching().finish();
  model().addFeature(extrudeStep("e", featureId));
  sketching().begin({ featureId });
  await draw("circle", click([9, 9]), typed("diameter", 60));
  await sketching().finish();
  // Spreading undefined adds nothing, so the key is expected only where there are regions.
  expect(model().features[1]).toHaveProperty("profile", { kind: "sketch", featureId, ...(regions && { regions }) });
});

async function write(text: string): Promise<void> {
  await draw("text", click([9, 9]));
  sketching().setToolOption({ text });
  await sketching().commitText();
}

it("goes behind all that was there when it was begun, wherever the rollback bar went meanwhile", async () => {
  await drawPlate();
  const { featureId } = session();
  await sketching().finish();
  model().addFeature(extrudeStep("e", featureId));
  sketching().begin({ plane: "XY" });
  const added = session().featureId;
  await draw("circle", click([0, 0]), click([5, 0]));
  // The bar now stands before the plate, so a place taken from it at Finish would put the new
  // sketch in front of the other steps.
  model().setRollback(featureId);
  await sketching().finish();
  expect(model().features.map(({ id }) => id)).toEqual([featureId, "e", added]);
  expect(model().rollbackBefore).toBeNull();
});

it("turns a line round for the angle in a corner unless a step depends on its direction", async () => {
  await draw("line", click([0, 0]), click([40, 0]), click([30, 30]), click([0, 0], { pointId: "p1" }));
  const featureId = await reopen();
  await draw("dimension", clickCurve("l1", [20, 0]), clickCurve("l2", [35, 15]));
  // From (40, 0) the second line runs towards (30, 30), which is 108.435 degrees from the
  // direction of the first. The corner inside has 180 - 108.435 = 71.565, so one line is turned
  // round.
  expect(session().sketch.dimensions[0]?.value).toBeCloseTo(71.565, 3);
  sketching().discard();
  model().addFeature(extrudeStep("e", featureId));
  sketching().begin({ featureId });
  await draw("dimension", clickCurve("l1", [20, 0]), clickCurve("l2", [35, 15]));
  expect(session().sketch.dimensions[0]?.value).toBeCloseTo(71.565, 3);
  sketching().discard();
  model().addFeature({ id: "s", name: "Sweep", kind: "sweep", suppressed: false, path: { featureId } });
  sketching().begin({ featureId });
  await draw("dimension", clickCurve("l1", [20, 0]), clickCurve("l2", [35, 15]));
  // A sweep follows its path in the direction of the lines. Here neither may be turned, and the
  // angle stays as they were drawn.
  expect(session().sketch.dimensions[0]?.value).toBeCloseTo(108.435, 3);
});

it("replays a gesture as one step, beside the running tool", async () => {
  const { tool } = session();
  // An event may come from a function, and one that answers null adds nothing. Two lines with
  // three points are five entities, yet they count as one step.
  await sketching().runTool("line", [
    click([0, 0]),
    click([9, 0], { horizontal: true }),
    () => click([9, 9]),
    () => null,
  ]);
  expect([session().past.length, session().sketch.entities.length, kinds(), session().tool]).toEqual([
    1,
    5,
    ["horizontal", "vertical"],
    tool,
  ]);
});

it("swings a slot round one of its ends without turning it inside out", async () => {
  await draw("slot", click([0, 0]), click([40, 9]), click([30, 20]));
  sketching().beginDrag(["p2"]);
  sketching().drag([[0, 40]]);
  // Solving the quarter turn first gives the second move a nearby sketch to start from, instead of
  // one jump to the opposite side.
  await sketching().whenIdle();
  sketching().drag([[-40, 0]]);
  await sketching().endDrag();
  expect(place("p2")).toEqual([expect.closeTo(-40, 3), expect.closeTo(0, 3)]);
  const middles = sketchCurves(session().sketch).map(({ curve }) => curvePoint(curve, 0.5)[0]);
  // The round end has to reach beyond its centre at -40. Turned inside out it would bulge towards
  // the other end, and no middle would lie past -41.
  expect(Math.min(...middles)).toBeLessThan(-41);
});

it("changes the count of a pattern, and says why it can't", async () => {
  await draw("circle", click([0, 0]), click([2, 0]));
  await draw("pattern", clickCurve("c1"), ENTER, click([20, 0]));
  expect(sketching().selectionIsFromEdit()).toBe(true);
  expect(await sketching().editPattern("pat1", { count: 5 })).toBeNull();
  expect(session().sketch.entities.filter(({ kind }) => kind === "circle")).toHaveLength(5);
  // The refusal is both answered to the caller and shown as the notice, in the same words.
  expect(await sketching().editPattern("pat1", { count: 1 })).toBe(session().notice);
});

it("places a text and changes it", async () => {
  await draw("text");
  expect([await sketching().commitText(), session().notice]).toEqual([false, "Click where the text starts first."]);
  void sketching().dispatch(click([3, 4]));
  sketching().setToolOption({ text: "A\n漢", align: "center", height: 6 });
  await sketching().commitText();
  expect(session()).toMatchObject({
    notice: "Not in the font: 漢 (drawn as boxes).",
    tool: { anchor: null, height: 6 },
  });
  // Choosing the tool again after a commit works on the text just placed: one text with the id t1
  // is left, still with the height of 6.
  sketching().setTool("text");
  sketching().setToolOption({ text: "Lid", align: "left" });
  await sketching().commitText();
  const texts = session().sketch.entities.filter(({ kind }) => kind === "text");
  expect(texts).toMatchObject([{ id: "t1", text: "Lid", height: 6 }]);
  // Left is what a text without this key means, so it is not written to the sketch.
  expect(texts[0]).not.toHaveProperty("align");
});

it.each([
  ["the sketch is finished", reopen],
  ["another tool is started", () => draw("line")],
])("keeps a text that was typed, but not placed, when %s", async (_what, goOn) => {
  await draw("text", click([3, 4]));
  sketching().setToolOption({ text: "Lid" });
  await goOn();
  // The point is the anchor from the click. The text is committed on the way out, although
  // commitText was never called.
  expect(session().sketch.entities).toMatchObject([{ kind: "point" }, { kind: "text", text: "Lid" }]);
  expect(session().tool.kind).not.toBe("text");
});

const project = (kind: "edge" | "face", key: string) => sketching().projectItem({ kind, bodyId: "box", key });

async function textOnFace(faceKey: string) {
  sketching().discard();
  sketching().begin({ face: { bodyId: "box", faceKey } });
  await draw("text", click([0, 2]));
  sketching().setToolOption({ text: "Lob" });
  await sketching().commitText();
  const { sketch } = session();
  // A place at 0.3 is nearer to one end of a curve, so comparing these points also tells in which
  // direction it runs.
  const points = sketchCurves(sketch).map(({ curve }) => curvePoint(curve, 0.3));
  return { points, area: sketchProfiles(sketch).reduce((sum, { area }) => sum + area, 0) };
}

describe("on a body", () => {
  const bodies = [boxBody("box", [0, 0, 0], [30, 20, 10])];
  // The body is put straight into the evaluation, so these tests need no kernel.
  beforeEach(() => documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } }));

  it("moves to a face only while it is empty and has no plane of its own", () => {
    // The sketch opened before each test was given its plane, so it refuses to move; the one begun
    // without a plane follows the face to the top at z 10.
    expect(sketching().rebaseOnFace("box", "+z")).toBe(false);
    sketching().begin();
    expect([sketching().rebaseOnFace("box", "+z"), session().frame.origin[2]]).toEqual([true, 10]);
    expect([sketching().begin({ face: { bodyId: "box", faceKey: "gone" } }), sketching().session]).toEqual([
      false,
      null,
    ]);
  });

  it.each([
    ["-y", "+y"],
    ["+x", "-x"],
    ["+z", "-z"],
  ])("writes a text that reads from outside, on %s along u and on %s against it", async (along, against) => {
    const { points, area } = await textOnFace(along);
    expect(Math.min(...points.map(([u]) => u))).toBeGreaterThan(0);
    // Seen from outside, the opposite face has u running the other way. The same text is therefore
    // mirrored in u, with equal heights and an equal area.
    expect(await textOnFace(against)).toEqual({
      points: points.map(([u, v]) => [expect.closeTo(-u), expect.closeTo(v)]),
      area: expect.closeTo(area),
    });
  });

  // The last column is the corner that has to stay when both sizes grow. The face spans 40 to 70
  // in x and 30 to 50 in y, so it is mostly the corner that touches an edge.
  it.each<[tool: "rectangle" | "line", what: string, begin: Vec2, end: Vec2, staying: Vec2]>([
    ["rectangle", "ended at a back corner", [45, 44], [70, 50], [70, 50]],
    ["line", "ended at a front corner", [50, 40], [40, 30], [40, 30]],
    ["rectangle", "ended on the back edge", [45, 44], [60, 50], [45, 50]],
    ["line", "begun on the back edge", [60, 50], [45, 44], [60, 50]],
    ["rectangle", "drawn between two edges", [40, 40], [70, 35], [40, 40]],
  ])("lets a shape of the %s tool that was %s grow within the face", async (tool, _what, begin, end, staying) => {
    const away = boxBody("box", [40, 30, 0], [70, 50, 10]);
    documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies: [away] } });
    sketching().begin({ face: { bodyId: "box", faceKey: "+z" } });
    const [width, height] = [Math.abs(end[0] - begin[0]), Math.abs(end[1] - begin[1])];
    const strokes = {
      rectangle: [typed("width", width, end), typed("height", height, end)],
      line: [
        typed("length", width, [end[0], begin[1]], { horizontal: true }),
        typed("length", height, end, { vertical: true }),
        click([begin[0], end[1]], { horizontal: true }),
        click(begin, { pointId: "p1", vertical: true }),
      ],
    };
    await draw(tool, click(begin), ...strokes[tool]);
    const { dimensions } = session().sketch;
    // Sent together, but solved one after the other in the queue, and each new size must leave the
    // other alone.
    await Promise.all(dimensions.map(({ id, value }) => sketching().setDimension(id, String(value + 1))));
    expect(session().sketch.dimensions.map(({ value }) => value)).toEqual([width + 1, height + 1]);
    expect(["p1", "p2", "p3", "p4"].map(place)).toContainEqual(staying);
  });

  it("projects an item once, and leaves no projection in the step when all are unlinked", async () => {
    // The queue takes these in order, so the second finds what the first has added. The edge
    // between +x and +z runs along y, square to the XZ plane, and shrinks to a point.
    expect(await Promise.all([project("face", "+y"), project("face", "+y"), project("edge", "+x|+z")])).toEqual([
      null,
      "That geometry is already projected into this sketch.",
      "It projects to a point (it is parallel to the sketch normal).",
    ]);
    await reopen();
    await sketching().unlinkProjection(["j1"]);
    await sketching().finish();
    // Unlinking cuts the tie to the face but keeps its outline: four points and four lines.
    expect(model().features).toMatchObject([{ projections: [], entities: { length: 8 } }]);
  });

  it("follows a source that has moved, which alone is no step of undo", async () => {
    await sketching().projectItem({ kind: "edge", bodyId: "box", key: "+y|+z" });
    const { featureId } = session();
    await sketching().finish();
    const projectedEntities = [{ id: "p1", kind: "point", x: 50, y: 12 }] as const;
    // Stands in for an evaluation after the body has moved: it reports the projected point p1 at
    // (50, 12).
    const sketches = [{ featureId, frame: principalPlaneFrame("XZ", 0), profiles: [], curves: [], projectedEntities }];
    documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, sketches } });
    await (sketching().begin({ featureId }) && sketching().whenIdle());
    expect([place("p1"), model().history.canUndo]).toEqual([[50, 12], false]);
    const { features } = model();
    await sketching().finish();
    // Compared by identity: following the source is not an edit of the user's, so Finish leaves
    // the list of steps untouched.
    expect(model().features).toBe(features);
  });
});

it("makes what is drawn after a rounded corner dashed, not its arc", async () => {
  await drawPlate();
  await draw("corner", click([40, 20], { pointId: "p3" }), typed("size", 5));
  // The rounding leaves no curve selected, so this switches the mode for curves to come and
  // changes none that exist.
  await sketching().toggleConstructionOfSelection();
  const dashed = session().sketch.entities.filter((entity) => entity.kind !== "point" && entity.construction);
  expect([session().construction, dashed]).toEqual([true, []]);
});
