/*
 * Drives pick sessions through the built-in plans, against a small made-up evaluation of three
 * equal bodies, a plane and an axis. Items are written as short strings: `item` turns one into a
 * selection item, `start` opens a session with some of them selected, and `click` feeds the rest
 * through one by one, each click working on the session that the one before it returned. Two
 * tables cover refusals and the picks that are held; the tests after them cover selections, moving
 * between steps, swapping and registration. The table of plans is shared by the whole module, so a
 * plan registered here stays for the tests that follow.
 */
import { expect, it, test } from "vitest";

import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { registerPickPlan } from "./pick-plans.ts";
import {
  acceptPick,
  advancePickSession,
  choosePickStep,
  isPickSessionDone,
  pickedItems,
  removePick,
  selectionFitsPickPlan,
  startPickSession,
  stepTakesSketchCurves,
  swapPickSteps,
  type PickSession,
} from "./pick-session.ts";
import { acceptBody } from "./pick-tests.ts";

/**
 * The shape doubles as the key, so a body made here can't have two faces of one shape: they would
 * share a key.
 */
const face = (surface: ResultFace["surface"]): ResultFace => ({
  key: surface,
  aliases: [],
  surface,
  normal: surface === "plane" ? [0, 0, 1] : null,
  centroid: [0, 0, 0],
  area: 1,
  triangleStart: 0,
  triangleCount: 0,
  edgeIndices: [],
  adjacentFaces: 0,
});
const edge = (curve: ResultEdge["curve"]): ResultEdge => ({
  key: curve,
  faceIndices: [],
  curve,
  midpoint: [0, 0, 0],
  length: 1,
  direction: null,
  radius: null,
  segments: new Float32Array(),
});
/** Its faces and edges are called by their shapes. */
const body = (id: string): ResultBody => ({
  id,
  name: id,
  color: "#888888",
  createdBy: id,
  min: [0, 0, 0],
  max: [1, 1, 1],
  volume: 1,
  valid: true,
  mesh: {
    positions: new Float32Array(),
    normals: new Float32Array(),
    indices: new Uint32Array(),
    triangleFaces: new Uint32Array(),
  },
  faces: [face("plane"), face("cylinder"), face("torus")],
  edges: [edge("line"), edge("circle"), edge("other")],
});
/**
 * Both datums spread this, and the open sketch further down borrows its frame. `as const` keeps
 * the center a tuple of three numbers instead of a plain array.
 */
const datum = { frame: principalPlaneFrame("XY", 0), center: [0, 0, 0], size: 10 } as const;
/**
 * No sketch is added, yet "s:1" works as a profile: acceptProfile goes by the kind alone, and a
 * sketch that isn't found doesn't count as an open one.
 */
const evaluation: EvaluationResult = {
  ...EMPTY_EVALUATION,
  bodies: [body("a"), body("b"), body("c")],
  datums: [
    { ...datum, featureId: "plane", kind: "plane" },
    { ...datum, featureId: "axis", kind: "axis" },
  ],
};

/** "a" is a body, "a.plane" a face, "a/line" an edge, "s:1" a profile, "s~1" a sketch curve, "@axis" a datum, "+X" an axis. */
function item(name: string): SelectionItem {
  const [id = "", part = ""] = name.split(/[./:~]/u);
  if (name === "+X") return { kind: "worldAxis", axis: "X" };
  if (name.startsWith("@")) return { kind: "datum", featureId: name.slice(1) };
  if (name.includes(".")) return { kind: "face", bodyId: id, faceKey: part };
  if (name.includes("/")) return { kind: "edge", bodyId: id, edgeKey: part };
  if (name.includes(":")) return { kind: "sketchProfile", featureId: id, regionKey: part };
  // Whatever has no mark at all is a body, so a mistyped name becomes a body with that id and not
  // an error.
  return name.includes("~") ? { kind: "sketchCurve", featureId: id, entityId: part } : { kind: "body", bodyId: id };
}
/**
 * Splitting an empty string gives one empty name, which would become a body with an empty id;
 * hence the separate case.
 */
const items = (names: string): readonly SelectionItem[] => (names === "" ? [] : names.split(" ").map(item));

/**
 * Throws where startPickSession answers null, so that a wrong command id fails at once and the
 * tests needn't handle null.
 */
function start(commandId: string, selected = ""): PickSession {
  const session = startPickSession(commandId, items(selected), { evaluation });
  if (!session) throw new Error(`${commandId} has no plan`);
  return session;
}
/** Clicks the items one after another; "Next" presses the button. */
const click = (session: PickSession, names: string): PickSession =>
  names
    .split(" ")
    .reduce(
      (current, name) =>
        name === "Next" ? advancePickSession(current).session : acceptPick(current, item(name), { evaluation }),
      session,
    );

/**
 * Stands in either place of a name: as the edge key it is an unknown edge of a known body, as the
 * body id an unknown body.
 */
const NOT_EVALUATED = "gone";

// Each row has a command, the clicks and the refusal that the last click must cause. "Next" can be
// that last click too, as in the loft row, where the step's own prompt is the refusal.
test.each([
  ["tools.extrude", "a.cylinder", "Only planar faces work as a profile."],
  ["tools.extrude", "a/line", "Click a sketch profile or a planar face."],
  ["tools.filletChamfer", "a/line b/line", "All edges must be on one body."],
  ["tools.filletChamfer", "a.plane", "Click edges."],
  ["tools.filletChamfer", `a/${NOT_EVALUATED}`, "That edge is not evaluated."],
  ["tools.shell", `${NOT_EVALUATED}.plane`, "That face is not evaluated."],
  ["tools.union", "a a.plane", "That body is already the target."],
  ["tools.union", "s:1", "Click the target body (it is kept)."],
  ["tools.revolve", "s:1 a.plane", "Click a straight edge, a construction axis or a world axis."],
  ["tools.revolve", "s:1 a/other", "The axis must be straight or circular."],
  ["tools.revolve", "s:1 @plane", "Click a construction axis, not a plane."],
  ["tools.split", "a Next @axis", "Click a construction plane, not an axis."],
  ["tools.split", "a Next b.cylinder", "Click a planar face or a construction plane."],
  ["tools.sweep", "s:1 a.plane", "Click path edges or sketch curves."],
  ["tools.sweep", "s:1 a/line s~1", "A path is body edges or sketch curves, not both."],
  ["tools.sweep", "s:1 s~1 t~1", "Path curves must be in one sketch."],
  ["tools.loft", "s:1 Next", "Click two or more profiles in order, then Next."],
  ["tools.hole", "a.cylinder", "Click a planar face."],
  ["transform.mirror", "@plane", "Click a body (double-click) or a sketch."],
  ["transform.pattern", "@plane", "Click the bodies or sketches to pattern, then Next."],
  ["transform.rotateAxis", "a/line", "An edge is the axis; click it after Next."],
  ["transform.rotateAxis", "@axis", "A construction axis is the axis of the next step; click it after Next."],
  ["transform.align", "a.torus", "Click a planar, cylindrical, conical or spherical face."],
  ["transform.align", "a/other", "Click a straight or round edge."],
  ["transform.align", "a.plane a/line", "Pick the target on another body."],
  ["transform.moveRotate", "@plane", "Click a body, a face, an edge or a sketch profile."],
])("%s refuses the last of %s", (commandId, clicks, problem) => {
  // This is -1 for a single click; the slice from `last + 1` then starts at 0 and takes the whole
  // string.
  const last = clicks.lastIndexOf(" ");
  const before = last < 0 ? start(commandId) : click(start(commandId), clicks.slice(0, last));
  // The problem has to come from the last click and not be left over from the one before it.
  expect(before.problem).toBeNull();
  // Comparing with all of `before` shows that a refused click leaves the step and the picks as
  // they were.
  expect(click(before, clicks.slice(last + 1))).toEqual({ ...before, problem });
});

// The third column has one string for each step, "" for an empty one, and the fourth tells whether
// the clicks alone ended the session. A step that takes several picks never moves on by itself, so
// subtract isn't done although both its steps are filled. For "s:1 s:1" the first click moves
// extrude to step 1, past its only step; the second is tried for step 0 again, finds the pick
// held, removes it and stays at 0.
test.each([
  // A click that does not fit the current step goes to a later one, once those before it have enough.
  ["tools.revolve", "s:1 a/line", ["s:1", "a/line"], true],
  ["transform.rotateAxis", "a.plane s~1 a/line", ["a.plane s~1", "a/line"], true],
  ["transform.mirror", "a.plane s:1 +X", ["a s:1", "+X"], true],
  ["transform.align", "a.plane @axis", ["a.plane", "@axis"], true],
  // Faces and edges stand for their bodies.
  ["tools.subtract", "a/line b.plane c", ["a", "b c"], false],
  // A second click takes a pick away, and a single pick is replaced.
  ["tools.filletChamfer", "a/line a/circle a/line", ["a/circle"], false],
  ["tools.extrude", "s:1 a.plane", ["a.plane"], true],
  ["tools.extrude", "s:1 s:1", [""], false],
])("%s with %s holds %j", (commandId, clicks, picks, done) => {
  const session = click(start(commandId), clicks);
  expect(session).toMatchObject({ picks: picks.map(items), problem: null });
  expect(isPickSessionDone(session)).toBe(done);
});

it("begins with what is selected, and tells whether all of it can be used", () => {
  const begun = start("tools.extrude", "a.cylinder a.plane");
  // Step 1 is one past extrude's only step, which is how a session shows that a click or a
  // selection filled the last one.
  expect(begun).toEqual({ commandId: "tools.extrude", step: 1, picks: [items("a.plane")], problem: null });
  expect(isPickSessionDone(begun)).toBe(true);
  const fits = (commandId: string, selected: string): boolean =>
    selectionFitsPickPlan(commandId, items(selected), { evaluation });
  expect(fits("tools.extrude", "a.cylinder a.plane")).toBe(false);
  // Both profiles are acceptable, but s:2 pushes s:1 out of a step for one pick, so not everything
  // selected is used.
  expect(fits("tools.extrude", "s:1 s:2")).toBe(false);
  // With nothing selected, nothing is left over; only a command without a plan fails here.
  expect(fits("tools.extrude", "")).toBe(true);
  expect(fits("edit.undo", "")).toBe(false);
  expect(startPickSession("edit.undo", [], { evaluation })).toBeNull();
});

it.each(["tools.sweep", "tools.loft"])("%s doesn't take the path that was drawn last for a profile", (commandId) => {
  const path = { featureId: "path", frame: datum.frame, profiles: [], curves: [] };
  const context = { evaluation: { ...evaluation, sketches: [path] } };
  // The sketch is found by its feature id and has no profiles, which makes this item an open
  // sketch; s:1 isn't in the evaluation and is kept.
  const selection = [{ kind: "sketchProfile", featureId: "path" }, ...items("s:1")] as const;
  expect(startPickSession(commandId, selection, context)?.picks[0]).toEqual(items("s:1"));
  // The fit is judged without leaving open sketches out, so the path alone still lets the command
  // begin, though the session then starts without it.
  expect(selectionFitsPickPlan(commandId, selection.slice(0, 1), context)).toBe(true);
});

it("takes a body once when several of its faces are selected", () => {
  // All four items become body a. The first is placed and the others are found as held, which
  // doesn't count against a complete fit.
  expect(start("transform.mirror", "a.plane a.cylinder a/line a.torus").picks).toEqual([items("a"), []]);
  expect(selectionFitsPickPlan("transform.mirror", items("a.plane a.cylinder"), { evaluation })).toBe(true);
});

it("goes from step to step by Next, back to what is missing, and ends after the last", () => {
  const targets = start("tools.sweep", "s:1");
  expect(stepTakesSketchCurves(targets)).toBe(true);
  const withoutProfile = removePick(targets, 0, 0);
  expect(withoutProfile).toMatchObject({ step: 0, picks: [[], []] });
  expect(advancePickSession(withoutProfile).session.problem).toBe("Click a sketch profile or a planar face.");
  // The path step may stay empty, so Next gets past its own minimum, then finds step 0 unfilled
  // and goes back there.
  expect(advancePickSession({ ...withoutProfile, step: 1 })).toMatchObject({ session: { step: 0 }, done: false });
  expect(advancePickSession(targets).done).toBe(true);
  const mirrored = advancePickSession(start("transform.mirror", "a"));
  expect(mirrored).toMatchObject({ session: { step: 1 }, done: false });
  // Nothing was picked in the second step, and Next still ends the session, because that step has
  // no minimum to meet.
  expect(advancePickSession(mirrored.session).done).toBe(true);
});

it("lets a later step be filled first, and goes back to what is missing", () => {
  // a.plane fills step 1, and the step after it would be 2, past the end. As step 0 is still
  // empty, the session returns there, and b lands in it.
  const placed = click(choosePickStep(start("transform.mirror"), 1), "a.plane b");
  expect(placed.picks).toEqual([items("b"), items("a.plane")]);
});

it("exchanges the target with the first tool", () => {
  const swapped = swapPickSteps(start("tools.union", "a b c"));
  // The picks go from [a] and [b c] to [b] and [a c]: the target holds one body, so only b moves
  // up, and a takes its place before c.
  expect(pickedItems(swapped)).toEqual(items("b a c"));
  const alone = start("tools.union", "a");
  // With no tool to move up, the very same session object comes back.
  expect(swapPickSteps(alone)).toBe(alone);
});

it("limits the picks of a step, and keeps a command's plan", () => {
  const step = { role: "Pair", prompt: "Click two.", min: 2, max: 2, accept: acceptBody };
  const plan = { label: "Pair", steps: [step] };
  registerPickPlan("test.pair", plan);
  // Registering the same object again is allowed; the copy made by the spread below is equal but
  // not identical, and so it throws.
  registerPickPlan("test.pair", plan);
  // A limit of 2 refuses the third body, whereas a limit of 1 would replace the pick.
  expect(click(start("test.pair"), "a b c").problem).toBe("At most 2 for Pair.");
  expect(() => registerPickPlan("test.pair", { ...plan })).toThrow('Pick plan of "test.pair" is registered twice');
});
