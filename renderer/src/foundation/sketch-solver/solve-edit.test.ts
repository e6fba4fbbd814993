import { expect, it } from "vitest";

import { trimSketchCurve } from "#foundation/sketch-edit/trim/trim-curve.ts";
import { aslant, aslantSketch, isDrawnAt } from "#test/support/sketch/edited-sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { describeSolveProblem } from "./describe-solve-problem.ts";
import { solveEdit } from "./solve-edit.ts";

/** Two level lines in a row, and what an edit adds to them as k3 and so on. */
const edited = (added: readonly string[]) =>
  writtenSketch({
    points: { a: [0, 0], b: [9, 0], c: [20, 0] },
    curves: { ab: { kind: "line", a: "a", b: "b" }, bc: { kind: "line", a: "b", b: "c" } },
    constraints: ["horizontal ab", "horizontal bc", ...added],
    dimensions: { d1: "distance ab = 9" },
  });

it.each<{ name: string; added: readonly string[]; optional?: readonly string[]; left: readonly string[] }>([
  { name: "one that says nothing new", added: ["horizontal a c", "vertical c origin"], left: ["k1", "k2", "k4"] },
  { name: "one that contradicts", added: ["vertical ab"], left: ["k1", "k2"] },
  {
    name: "one after the other",
    added: ["fixed c", "vertical ab", "perpendicular ab bc"],
    optional: ["k3", "k4", "k5"],
    left: ["k1", "k2", "k3"],
  },
  {
    name: "all, where the solver only blames others",
    added: ["horizontal a c", "vertical c origin"],
    optional: ["k2", "k4"],
    left: ["k1", "k3"],
  },
])("drops optional constraints: $name", async ({ added, optional = ["k3", "k4"], left }) => {
  const { status, sketch } = await solveEdit(sketchSolver, { sketch: edited(added), optional });
  expect([status, sketch.constraints.map(({ id }) => id)]).toEqual(["ok", left]);
});

it("forgets what was needed for solving alone", async () => {
  const edit = { sketch: edited(["fixed a"]), optional: [], transient: ["k3"] };
  expect(await solveEdit(sketchSolver, edit)).toMatchObject({ status: "ok", sketch: { constraints: { length: 2 } } });
});

it.each([
  [
    ["horizontal a c", "horizontal a c"],
    "Over-constrained — already determined by other constraints: Horizontal ×2.",
    ["k3", "k4"],
  ],
  [["vertical ab"], "Over-constrained — these constraints conflict: Horizontal, Vertical, d1.", ["k1", "k3", "d1"]],
  [["parallel a b"], "Constraint parallel has invalid references.", ["k3"]],
])("says why a sketch with %j can't be solved", async (added, message, ids) => {
  const result = await solveEdit(sketchSolver, { sketch: edited(added), optional: [] });
  expect(result.status === "ok" || describeSolveProblem(result)).toEqual({ message, ids });
});

it("lets a lock go with which no solution is found", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [45, 30], d: [15, 30] },
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
    constraints: ["horizontal ab", "horizontal cd", "equal bc da", "perpendicular cd bc", "fixed c", "fixed d"],
    dimensions: { d1: "distance ab = 60" },
  });
  const locks = ["k5", "k6"];
  const edit = { sketch, optional: locks, transient: locks, mayRestate: true };
  expect(await solveEdit(sketchSolver, edit)).toMatchObject({ status: "ok", sketch: { constraints: { length: 4 } } });
});

it("lets a trim end on a point that already holds what a constraint of the curve says", async () => {
  const sketch = aslantSketch({
    points: { a: [0, 0], b: [40, 0], c: [0, 20], d: [40, 20], e: [25, 0] },
    curves: { x: line("a", "b"), top: line("c", "d"), across: line("e", "d"), under: line("a", "e") },
    constraints: ["parallel x top", "parallel under top"],
  });
  const edit = trimSketchCurve(sketch, "x", aslant([35, 0]));
  const solved = edit && (await solveEdit(sketchSolver, edit));
  expect(solved).toMatchObject({ status: "ok", sketch: { constraints: [{ kind: "parallel" }] } });
  expect(solved && isDrawnAt(solved.sketch, aslant([35, 0]))).toBe(false);
});

it.each([
  ["repeats another", "equal bc da"],
  ["would flatten the shape", "parallel bc cd"],
])("refuses what %s on equal sides, and doesn't make those parallel", async (_, added) => {
  const sketch = aslantSketch({
    points: { a: [0, 0], b: [20, -9], c: [40, 0], d: [20, 9] },
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
    constraints: ["equal ab bc", "equal da ab", ...(added.startsWith("equal") ? [] : ["equal cd da"]), added],
  });
  const solved = await solveEdit(sketchSolver, { sketch, optional: [], mayRestate: true });
  expect(solved.status).toBe("overconstrained");
});
