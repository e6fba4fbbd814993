/*
 * Runs `solveEdit` on small written sketches and checks the status, what is left of the
 * constraints, and where the points end up. The first half hands over an edit without `before`, so
 * the sketch is solved as it stands and the question is which constraints give way or how the
 * refusal is worded. The second half passes the drawing from before the edit; with nothing but
 * values changed, that leads `solveEdit` into `solveSizes`, which starts from the first drawing.
 * Those tests go through `resized`, which feeds each solved sketch into the next change, or call
 * `solveEdit` themselves to see a refusal.
 */
import { expect, it } from "vitest";

import { sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { setDimensionValueOrExpression } from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import { trimSketchCurve } from "#foundation/sketch-edit/trim/trim-curve.ts";
import { aslant, aslantSketch, isDrawnAt } from "#test/support/sketch/edited-sketch.ts";
import { outline } from "#test/support/sketch/outline.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { describeSolveProblem } from "./describe-solve-problem.ts";
import { solveEdit } from "./solve-edit.ts";
import type { SketchSolver } from "./solve-request.ts";

/** Two level lines in a row, and what an edit adds to them as k3 and so on. */
const edited = (added: readonly string[]) =>
  writtenSketch({
    points: { a: [0, 0], b: [9, 0], c: [20, 0] },
    curves: { ab: { kind: "line", a: "a", b: "b" }, bc: { kind: "line", a: "b", b: "c" } },
    constraints: ["horizontal ab", "horizontal bc", ...added],
    dimensions: { d1: "distance ab = 9" },
  });

// The two level lines hold k1 and k2, so what is added counts from k3. In the first case k3
// follows from k1 and k2 and goes, while k4 says something new and stays. In the last case the
// repetition lies among k1, k2 and k3, but k3 isn't optional. Where the solver blames none of the
// optional ones, `shedOptional` takes them all, so k4 goes along with k2 although it does no harm.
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
  // Without `before` the edit is compared with itself, so no size counts as changed and the solver
  // is asked directly.
  const { status, sketch } = await solveEdit(sketchSolver, { sketch: edited(added), optional });
  expect([status, sketch.constraints.map(({ id }) => id)]).toEqual(["ok", left]);
});

// With nothing optional, k3 can't have given way to the solver. It is gone because `transient` ids
// are taken out of a sketch once it is solved, which leaves the two level lines' own constraints.
it("forgets what was needed for solving alone", async () => {
  const edit = { sketch: edited(["fixed a"]), optional: [], transient: ["k3"] };
  expect(await solveEdit(sketchSolver, edit)).toMatchObject({ status: "ok", sketch: { constraints: { length: 2 } } });
});

// Three kinds of refusal: a repetition, a contradiction and a reference of the wrong kind, since a
// and b are points and can't be parallel. The repetition names both new constraints, because
// either of them already follows from the two level lines.
it.each([
  [
    ["horizontal a c", "horizontal a c"],
    "Over-constrained — already determined by other constraints: Horizontal ×2.",
    ["k3", "k4"],
  ],
  [["vertical ab"], "Over-constrained — these constraints conflict: Horizontal, Vertical, d1.", ["k1", "k3", "d1"]],
  [["parallel a b"], "Constraint parallel has invalid references.", ["k3"]],
])("says why a sketch with %j can't be solved", async (added, message, ids) => {
  // An empty `optional` makes `shedOptional` return the refusal at once, so the message is about
  // the sketch as it was handed over.
  const result = await solveEdit(sketchSolver, { sketch: edited(added), optional: [] });
  // A solve that succeeds by mistake yields `true` here, which doesn't equal the expected object.
  expect(result.status === "ok" || describeSolveProblem(result)).toEqual({ message, ids });
});

// With c and d fixed, cd stays 30 long and bc has to stand upright, so b lies at 45 and a at -15
// or 105. Then da runs 30 or 90 sideways as well as down and can't be as long as bc. Without the
// locks cd can grow to 60, which gives a rectangle.
it("lets a lock go with which no solution is found", async () => {
  const sketch = writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [45, 30], d: [15, 30] },
    curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
    constraints: ["horizontal ab", "horizontal cd", "equal bc da", "perpendicular cd bc", "fixed c", "fixed d"],
    dimensions: { d1: "distance ab = 60" },
  });
  // The same ids are needed in both lists: `optional` lets them give way when the solve fails,
  // `transient` removes any that survived. Four constraints are left either way.
  const locks = ["k5", "k6"];
  const edit = { sketch, optional: locks, transient: locks, mayRestate: true };
  expect(await solveEdit(sketchSolver, edit)).toMatchObject({ status: "ok", sketch: { constraints: { length: 4 } } });
});

// Trimming x at 35 takes away its stretch from e at 25 to b at 40, so x then ends on e and covers
// the same stretch as `under`. Both are parallel to `top`, which is one statement too many, and a
// single one may stay.
it("lets a trim end on a point that already holds what a constraint of the curve says", async () => {
  const sketch = aslantSketch({
    points: { a: [0, 0], b: [40, 0], c: [0, 20], d: [40, 20], e: [25, 0] },
    curves: { x: line("a", "b"), top: line("c", "d"), across: line("e", "d"), under: line("a", "e") },
    constraints: ["parallel x top", "parallel under top"],
  });
  // The place of the trim has to go through `aslant` like the sketch itself, or it would miss the
  // line.
  const edit = trimSketchCurve(sketch, "x", aslant([35, 0]));
  const solved = edit && (await solveEdit(sketchSolver, edit));
  expect(solved).toMatchObject({ status: "ok", sketch: { constraints: [{ kind: "parallel" }] } });
  // Compared with `false` itself, so that a trim that gives no edit fails here too.
  expect(solved && isDrawnAt(solved.sketch, aslant([35, 0]))).toBe(false);
});

// All four sides are drawn equally long. In the first case bc equals da by way of ab already. In
// the second, bc and cd share the corner c, so being parallel as well as equal puts b on d or a on
// c. `mayRestate` allows parallel lines in place of equal ones, but neither case may be rescued
// that way: the first needs no such change, and the second would leave fewer separate places than
// the four drawn.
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

/** Free in its height, and in where the top stands over the base. */
const trapezoid = writtenSketch({
  points: { a: [0, 0], b: [60, 0], c: [45, 30], d: [15, 30] },
  curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
  constraints: ["coincident a origin", "horizontal ab", "horizontal cd"],
  dimensions: { base: "distance ab = 60", top: "distance cd = 30" },
});

/**
 * Applies the sizes one after the other by calling itself with the rest, each time with the last
 * solved sketch as the starting point. A change that is turned down before solving throws, and one
 * that can't be solved fails the test on the spot.
 */
async function resized(before: Sketch, ...sizes: readonly (readonly [name: string, value: number])[]): Promise<Sketch> {
  const [size, ...others] = sizes;
  if (!size) return before;
  const changed = setDimensionValueOrExpression(before, size[0], { value: size[1] });
  if ("reason" in changed) throw new Error(changed.reason);
  // `before` is what makes this a change of sizes: left out, the edit would be compared with
  // itself and solved from its present points.
  const { status, sketch } = await solveEdit(sketchSolver, { sketch: changed, optional: [] }, { before });
  expect(status).toBe("ok");
  return resized(sketch, ...others);
}

// The values are set back in another order than they were changed in, so the result can't come
// from undoing single steps. It has to come from the first drawing, which is remembered along the
// way.
it("gives the old drawing when values are set back, whatever they were in between", async () => {
  const changed = await resized(trapezoid, ["base", 90], ["top", 130], ["base", 24]);
  // Makes sure that the shape did change, without which the next check would prove nothing.
  expect(changed.entities).not.toEqual(trapezoid.entities);
  // The strict comparison also looks at the fields themselves, so nothing remembered may be left
  // over once the values are the old ones.
  expect(await resized(changed, ["top", 30], ["base", 60])).toStrictEqual(trapezoid);
});

// The top is lifted from 30 to 50 after a first change of size. From then on the lifted drawing is
// the one to come back to, whether the move was solved as an edit or went past `solveEdit`
// altogether.
it.each(["drawn on", "moved by another step"])("changes sizes from the present drawing once it was %s", async (how) => {
  const before = await resized(trapezoid, ["base", 90]);
  const entities = before.entities.map((entity) =>
    entity.id === "c" || entity.id === "d" ? { ...entity, y: 50 } : entity,
  );
  // Takes over what `before` remembers of its first drawing, although c and d no longer match it.
  // That memory mustn't win over the points as they are now.
  const moved = { ...before, entities };
  const present =
    how === "drawn on" ? (await solveEdit(sketchSolver, { sketch: moved, optional: [] }, { before })).sketch : moved;
  // Ends on the values it started with, a top of 30 and a base of 90, so the moved points have to
  // come back as they were.
  const { entities: restored } = await resized(present, ["top", 60], ["base", 40], ["top", 30], ["base", 90]);
  expect(restored).toEqual(entities);
});

/**
 * The upper step `ef` has no size of its own: it gets what `step` leaves of `whole`, 60 - 40 = 20.
 * In the same way `de` gets what `foot` leaves of `back`, 40 - 20 = 20.
 */
const stairs = writtenSketch({
  points: { a: [0, 0], b: [60, 0], c: [60, 20], d: [20, 20], e: [20, 40], f: [0, 40] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fa: line("f", "a"),
  },
  constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical de", "horizontal ef", "vertical fa"],
  dimensions: {
    whole: "distance ab = 60",
    step: "distance cd = 40",
    foot: "distance bc = 20",
    back: "distance fa = 40",
  },
});

/** Its web is what the shoulders leave of the top. */
const beam = writtenSketch({
  ...outline({
    a: [-17, 0],
    b: [23, 0],
    c: [23, 6],
    d: [6, 6],
    e: [6, 46],
    f: [23, 46],
    g: [23, 52],
    h: [-17, 52],
    i: [-17, 46],
    j: [0, 46],
    k: [0, 6],
    l: [-17, 6],
  }),
  dimensions: { top: "distance gh = 40", left: "distance ij = 17", right: "distance ef = 17" },
});

/**
 * Lies to the right of the beam, which ends at 23. A second outline beside it mustn't keep the
 * beam's own crossing from being noticed.
 */
const hole = writtenSketch({ points: { o: [60, 20] }, curves: { hole: circle("o", 5) } });

/** Open at its left. */
const ring = writtenSketch({
  points: { m: [0, 0], n: [1, 0], a: [-40, 30], b: [-40, -30], c: [-24, 18], d: [-24, -18] },
  curves: { outer: arc("m", "b", "a"), inner: arc("n", "d", "c"), ac: line("a", "c"), bd: line("b", "d") },
  dimensions: { outside: "radius outer = 50", inside: "radius inner = 30" },
});

// In each case a length without a dimension would have to become negative, or two arcs change
// places. A step of 80 leaves 60 - 80 = -20 for `ef`, a foot of 55 leaves 40 - 55 = -15 for `de`,
// and a whole of 30 leaves 30 - 40 = -10. A top of 32 leaves the web 32 - 17 - 17 = -2, and an
// inner radius of 55 passes the outer one of 50. The equations can be met all the same, so the
// refusal comes from `solveSizes` and not from the solver.
it.each([
  ["step", 80, stairs],
  ["foot", 55, stairs],
  ["whole", 30, stairs],
  ["top", 32, beam],
  ["top", 32, { ...beam, entities: [...beam.entities, ...hole.entities] }],
  ["inside", 55, ring],
])("refuses a value for %s that would turn the outline inside out", async (name, value, drawn) => {
  const changed = setDimensionValueOrExpression(drawn, name, { value });
  const answer =
    "reason" in changed
      ? undefined
      : await solveEdit(sketchSolver, { sketch: changed, optional: [] }, { before: drawn });
  // A solved sketch gives `false` and a change turned down earlier gives `undefined`, and neither
  // can match the text.
  expect(answer && answer.status !== "ok" && describeSolveProblem(answer).message).toMatch(
    /leave no room for this one/,
  );
});

/** Of the side between b and c. */
const slopeIn = (drawn: Sketch): readonly number[] => {
  // An id that isn't there counts as the origin.
  const placeOf = (id: string): Vec2 => pointOf(entityMap(drawn), id) ?? [0, 0];
  // Whole millimetres, so that the small remainders of a solve don't matter.
  return sub2(placeOf("c"), placeOf("b")).map(Math.round);
};

// Setting `top` starts from the first drawing again, where the side still has the slope it had
// before `base` grew. The present sketch goes along as `shown`, and the slope that the user sees
// has to stay.
it("changes nothing else that an earlier change has left as it was", async () => {
  const stop = writtenSketch({
    ...outline({ a: [5, -20], b: [30, -20], c: [20, 20], d: [10, 20], e: [10, 0], f: [5, 0] }),
    dimensions: { base: "distance ab = 25", foot: "distance fa = 20", top: "distance cd = 10" },
  });
  const longer = await resized(stop, ["base", 40]);
  expect(slopeIn(await resized(longer, ["top", 20]))).toEqual(slopeIn(longer));
});

// Drawn, c stands 30 above g and the side runs by (30, -50), so the diagonal is 30 · 30 / 58.3 ≈
// 15.4 thick. If c stayed 30 above g at a height of 120, the side would run by (30, -90) and the
// diagonal would shrink to 30 · 30 / 94.9 ≈ 9.5. The narrower leg comes first so that the height
// isn't the first change.
it("keeps the diagonal of a letter as thick when it gets higher after another change", async () => {
  const letter = outline({
    a: [-30, 40],
    b: [-15, 40],
    c: [15, -10],
    d: [15, 40],
    e: [30, 40],
    f: [30, -40],
    g: [15, -40],
    h: [-15, 10],
    i: [-15, -40],
    j: [-30, -40],
  });
  const drawn = writtenSketch({
    ...letter,
    constraints: [...letter.constraints, "parallel bc gh"],
    dimensions: { high: "distance ja = 80", wide: "distance ja ef = 60", leg: "distance ij = 15" },
  });
  // Only as steep as this it is as thick as it was drawn.
  expect(slopeIn(await resized(drawn, ["leg", 14], ["high", 120]))).toEqual([32, -79]);
});

// The lobes meet at `dent`, drawn at 20 and so about 2.9 above their centres. The equations would
// also hold with that point on the other side of the centres, which would be another shape.
it("keeps the dent of a heart that gets wider", async () => {
  const heart = writtenSketch({
    points: { tip: [0, -40], a: [-35, 5], b: [35, 5], dent: [0, 20], m: [-19.464, 17.083], n: [19.464, 17.083] },
    curves: {
      left: line("tip", "a"),
      right: line("tip", "b"),
      leftLobe: arc("m", "dent", "a"),
      rightLobe: arc("n", "b", "dent"),
    },
    constraints: ["tangent left leftLobe", "tangent right rightLobe"],
    dimensions: { width: "distance a b = 70", height: "distance tip dent = 60" },
  });
  const points = entityMap(await resized(heart, ["width", 100]));
  // A missing point counts as 0 in both places, and 0 isn't greater than 0.
  const [dent = 0, middle = 0] = ["dent", "m"].map((id) => pointOf(points, id)?.[1]);
  expect(dent).toBeGreaterThan(middle);
});

// Starting from the first drawing is made to fail on purpose, so that `solveSizes` has to try
// again from the sketch as it is shown.
it("changes a size in the present drawing where an earlier one doesn't lead to the new value", async () => {
  const before = await resized(trapezoid, ["base", 90]);
  const present = entityMap(before).get("b");
  const solver: SketchSolver = {
    solve: ({ sketch }) => {
      // Tells the two starts apart by the record of b itself, which a change of value leaves
      // alone. Any other start gets ab both level and upright, which can't be solved at a length
      // of 70.
      const isPresent = entityMap(sketch).get("b") === present;
      return sketchSolver.solve({
        sketch: isPresent ? sketch : { ...sketch, constraints: edited(["vertical ab"]).constraints },
      });
    },
  };
  const changed = setDimensionValueOrExpression(before, "base", { value: 70 });
  const answer = "reason" in changed ? null : await solveEdit(solver, { sketch: changed, optional: [] }, { before });
  expect(answer).toMatchObject({ status: "ok", sketch: { dimensions: [{ value: 70 }, { value: 30 }] } });
});
