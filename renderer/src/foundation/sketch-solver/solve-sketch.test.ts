/*
 * Runs the sketch solver on small sketches, mostly written in a short notation, and checks status,
 * message, blamed ids, freedom, and which records stay the same. The expected ids `k1`, `k2` and
 * so on number the constraints in the order written, while dimensions and entities go by their own
 * keys. Shared base sketches are spread into each case and then overridden. The groups cover
 * refusals, overlapping constraints that must still be accepted, projected geometry, expressions
 * with reference dimensions, and the analysis of what is held.
 */
import { describe, expect, test } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addCircle, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * A missing id gives NaN coordinates, so that comparing them with real numbers fails the test and
 * a lost point can't pass unnoticed.
 */
const positionOf = (sketch: Sketch, id: string): Vec2 => pointOf(entityMap(sketch), id) ?? [Number.NaN, Number.NaN];

/**
 * Six coordinates and no constraints leave a freedom of 6, from which the cases below subtract.
 * `ab` starts slightly off level, so a horizontal constraint has something to change.
 */
const twoLines = {
  points: { a: [0, 0], b: [9, 1], c: [8, 6] },
  curves: { ab: line("a", "b"), bc: line("b", "c") },
} satisfies WrittenSketch;
/**
 * A 9 by 5 rectangle whose four constraints become `k1` to `k4`. What a case appends therefore
 * starts at `k5`.
 */
const box = {
  points: { a: [1, 2], b: [10, 2], c: [10, 7], d: [1, 7] },
  curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), da: line("d", "a") },
  constraints: ["horizontal ab", "vertical bc", "horizontal cd", "vertical da"],
} satisfies WrittenSketch;
/** With ends at 53° and 127° on a radius of 5. */
const oneArc = {
  points: { o: [1, 2], s: [4, 6], e: [-2, 6] },
  curves: { arc: arc("o", "s", "e") },
} satisfies WrittenSketch;

// A refusal must name the right owners and hand back the very sketch it was given, whatever stage
// of the solver turns it down.
describe("refuses", () => {
  // The ids are in the order of the solver's items, not as written: constraints, shapes,
  // dimensions, then locks. That is why a vertical `ab` between two fixed points is blamed as
  // `k3`, `k1`, `k2`. In the box with sides of 9 and 10 the verticals `k2` and `k4` force equal
  // widths, so both take part, while the height `side` does not. Of constraints that say the same,
  // the last is named: `equal ab cd` on a box is `k5`. A collapse names nobody.
  const refused: readonly (readonly [message: string, sketch: WrittenSketch, ids: readonly string[]])[] = [
    ['Missing point "z"', { ...twoLines, curves: { ab: line("a", "z") } }, ["ab"]],
    ["Constraint parallel has invalid references", { ...twoLines, constraints: ["parallel ab c"] }, ["k1"]],
    ["Constraint tangent has invalid references", { ...twoLines, constraints: ["tangent ab bc"] }, ["k1"]],
    ["Dimension d1 has invalid references", { ...twoLines, dimensions: { d1: "radius ab = 2" } }, ["d1"]],
    ["d1 must be positive", { ...twoLines, dimensions: { d1: "distance ab = 0" } }, ["d1"]],
    [
      'd2: unknown name "w"',
      { ...twoLines, dimensions: { d1: "distance ab = d2 * 2", d2: "distance bc = w" } },
      ["d2"],
    ],
    ["These constraints would collapse the geometry", { ...twoLines, constraints: ["coincident a b"] }, []],
    ["Redundant constraints", { ...twoLines, constraints: ["horizontal ab", "horizontal a b"] }, ["k2"]],
    ["Redundant constraints", { ...box, constraints: [...box.constraints, "equal ab cd"] }, ["k5"]],
    ["Redundant constraints", { ...twoLines, constraints: ["fixed a", "fixed b", "fixed ab"] }, ["k3"]],
    [
      "Conflicting constraints",
      { ...box, dimensions: { top: "distance cd = 9", bottom: "distance ab = 10", side: "distance bc = 5" } },
      ["k1", "k2", "k3", "k4", "top", "bottom"],
    ],
    // What holds the box in its place has no part in it.
    [
      "Conflicting constraints",
      {
        ...box,
        constraints: [...box.constraints, "horizontal bc"],
        dimensions: {
          x: "horizontalDistance origin a = 1",
          y: "verticalDistance origin a = 2",
          side: "distance bc = 5",
        },
      },
      ["k2", "k5", "side"],
    ],
    // Here it has.
    [
      "Conflicting constraints",
      {
        ...box,
        dimensions: {
          left: "horizontalDistance origin a = 1",
          y: "verticalDistance origin a = 2",
          right: "horizontalDistance origin c = 10",
          bottom: "distance ab = 12",
        },
      },
      ["k1", "k2", "left", "right", "bottom"],
    ],
    [
      "Conflicting constraints",
      { ...twoLines, constraints: ["horizontal ab", "vertical bc"], dimensions: { d1: "angle ab bc = 30" } },
      ["k1", "k2", "d1"],
    ],
    [
      "Conflicting constraints",
      { ...twoLines, constraints: ["fixed a", "fixed b", "vertical ab"] },
      ["k3", "k1", "k2"],
    ],
    [
      "Conflicting constraints",
      { ...oneArc, constraints: ["fixed e"], dimensions: { d1: "radius arc = 4", d2: "distance o e = 6" } },
      ["arc", "d1", "d2"],
    ],
    // Its side could only be shorter if it ran across the slot.
    [
      "Conflicting constraints",
      {
        points: { a: [0, 0], b: [30, 0], p: [0, 4], q: [0, -4], r: [30, -4], s: [30, 4] },
        curves: { qr: line("q", "r"), sp: line("s", "p"), end: arc("b", "r", "s"), start: arc("a", "p", "q") },
        constraints: ["tangent qr start", "tangent qr end", "tangent sp start", "tangent sp end", "equal start end"],
        dimensions: { length: "distance a b = 30", side: "distance qr = 25" },
      },
      ["k2", "length", "side"],
    ],
  ];
  // One runner serves both kinds of refusal by joining the two lists, conflicting first. The
  // analysis is asked for, yet `determined` must come back null.
  test.each(refused)("%s: %o", async (message, written, ids) => {
    const sketch = writtenSketch(written);
    const result = await sketchSolver.solve({ sketch, analyze: true });
    expect(result).toMatchObject({ message, determined: null });
    // Identity, not equality: a refused sketch may not even be copied.
    expect(result.sketch).toBe(sketch);
    expect([...result.conflicting, ...result.redundant]).toEqual(ids);
  });

  // `d1` is driving and reads `d2`, which is only measured from the solved sketch, so `d1` could
  // not have a value in time. The reader `d1` is blamed, not the dimension it reads.
  test("a dimension that reads a reference dimension", async () => {
    const sketch = writtenSketch({ ...twoLines, dimensions: { d1: "distance ab = d2 / 2", d2: "distance bc = 5" } });
    // The flag is set on copies of the written dimensions, for `d2` alone.
    const dimensions = sketch.dimensions.map((each) => Object.assign({}, each, { driven: each.id === "d2" }));
    expect(await sketchSolver.solve({ sketch: { ...sketch, dimensions } })).toMatchObject({
      status: "invalid",
      message: "Dimension d1 uses a reference dimension; only driving dimensions can be used in expressions",
      conflicting: ["d1"],
    });
  });
});

// Constraints often overlap in part, as when a lock repeats a level line but also fixes its place.
// Such sketches must solve, and the freedom must count the overlap only once.
describe("accepts what is only partly said twice", () => {
  // An arc has 5 freedoms, three points less one for its equal radii, and the axis has 4, which
  // makes 9. The copy adds none. Its ends are swapped, since a reflection reverses the direction
  // in which an arc runs.
  const mirrored = {
    points: { ...oneArc.points, a: [9, 0], b: [12, 9], "o'": [18.4, -3.8], "s'": [14, -0.04], "e'": [19.76, 1.64] },
    curves: { ...oneArc.curves, axis: line("a", "b"), copy: arc("o'", "e'", "s'") },
    constraints: ["symmetric o o' axis", "symmetric s s' axis", "symmetric e e' axis"],
  } satisfies WrittenSketch;
  // The first arc has 5 freedoms and the step from `o` to `o'` adds 2, which makes 7. Both later
  // arcs follow from that step, here (8, 3), so their own shape says nothing new.
  const repeated = {
    points: {
      ...oneArc.points,
      "o'": [9, 5],
      "s'": [12, 9],
      "e'": [6, 9],
      "o''": [17, 8],
      "s''": [20, 12],
      "e''": [14, 12],
    },
    curves: { ...oneArc.curves, second: arc("o'", "s'", "e'"), third: arc("o''", "s''", "e''") },
    constraints: [
      "translate s s' o o'",
      "translate e e' o o'",
      "translate o' o'' o o'",
      "translate s' s'' o o'",
      "translate e' e'' o o'",
    ],
  } satisfies WrittenSketch;

  // The number is the expected freedom. In the first case `a` and `b` are locked and only `c` can
  // move, which leaves 2. For the midpoint, `a` has 2 and `b` can only slide along the level,
  // which makes 3. In the rectangle `c` starts at (20, 10) but must lie on the origin, so the
  // whole box has to move before its freedom is 0.
  test.each<[string, WrittenSketch, number]>([
    [
      "a lock on a level line with a length",
      {
        ...twoLines,
        constraints: ["horizontal ab", "fixed ab"],
        dimensions: { d1: "distance ab = 9" },
        points: { ...twoLines.points, b: [9, 0] },
      },
      2,
    ],
    ["a lock on an arc", { ...oneArc, constraints: ["fixed arc"] }, 0],
    ["ends joined that were level", { ...twoLines, constraints: ["horizontal a c", "coincident a c"] }, 4],
    [
      "a midpoint on a level line",
      { ...twoLines, constraints: ["horizontal a b", "horizontal a c", "midpoint c ab"] },
      3,
    ],
    [
      "a rectangle that was joined to the origin by the opposite corner",
      {
        ...box,
        points: { a: [0, 0], b: [20, 0], c: [20, 10], d: [0, 10] },
        constraints: [...box.constraints, "coincident c origin"],
        dimensions: { width: "distance ab = 20", height: "distance bc = 10" },
      },
      0,
    ],
    ["a mirrored arc", mirrored, 9],
    ["a repeated arc", repeated, 7],
  ])("%s", async (_name, written, freedom) => {
    expect(await sketchSolver.solve({ sketch: writtenSketch(written) })).toMatchObject({ status: "ok", dof: freedom });
  });
});

// `ab` is locked with a length of 9, while `bc` starts at about 6.08. Equal lengths could also be
// reached by shortening `ab`, so the lock must send all of the change to `c`.
test("a locked line keeps its place when others take after it", async () => {
  const sketch = writtenSketch({
    ...twoLines,
    constraints: ["horizontal ab", "fixed ab", "equal ab bc"],
    points: { ...twoLines.points, b: [9, 0] },
  });
  const result = await sketchSolver.solve({ sketch });
  expect(result.status).toBe("ok");
  // The first two entities are the points `a` and `b`, the ends of the locked line.
  expect(result.sketch.entities.slice(0, 2)).toEqual(sketch.entities.slice(0, 2));
  expect(dist2(positionOf(result.sketch, "b"), positionOf(result.sketch, "c"))).toBeCloseTo(9);
});

// The line starts about 17.4 from the centre, so it touches only after coming some 7.4 closer.
// Growing the circle would satisfy the tangency as well, and this test rules that out.
test("a circle keeps its size when a line comes to touch it", async () => {
  const sketch = writtenSketch({
    points: { o: [20, 20], a: [-10, 0], b: [50, 5] },
    curves: { hole: { kind: "circle", center: "o", radius: 10 }, ab: line("a", "b") },
    constraints: ["tangent hole ab", "fixed o"],
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  expect(solved.entities).toContainEqual(expect.objectContaining({ id: "hole", radius: expect.closeTo(10, 3) }));
});

// An arc listed in `projections` is held in place and size by its source, without a lock being
// written.
describe("projected geometry", () => {
  const signature = { curve: "circle", midpoint: [1, 7, 0], length: 6, direction: null } as const;
  const source = { kind: "edge", ref: { bodyId: "b", key: "f|g", signature } } as const;
  // The points and curves come after `more`, so a case can add constraints and dimensions but
  // can't replace the geometry.
  const projected = (more: Partial<WrittenSketch>): Sketch => ({
    ...writtenSketch({
      ...more,
      points: { ...oneArc.points, a: [5, 5], b: [9, 9] },
      curves: { ...oneArc.curves, ab: line("a", "b") },
    }),
    projections: [{ id: "j1", source, entities: ["arc"] }],
  });

  // The join could be met from either side. Here `a` has to go from (5, 5) to `s` at (4, 6), and
  // only `b` is left with its 2 freedoms.
  test("holds what is joined to it", async () => {
    const sketch = projected({ constraints: ["coincident a s"] });
    const result = await sketchSolver.solve({ sketch });
    expect(result).toMatchObject({ status: "ok", dof: 2 });
    expect(result.sketch.entities.slice(0, 3)).toEqual(sketch.entities.slice(0, 3));
    expect(positionOf(result.sketch, "a")).toEqual([4, 6]);
  });

  // The arc's ends lie 3 across and 4 up from its centre, a radius of 5. Asking for 5 repeats what
  // is known, and asking for 6 contradicts it.
  test.each([
    [5, "Redundant constraints"],
    [6, "Conflicting constraints"],
  ])("has its own size, so a radius of %d is refused", async (radius, message) => {
    const result = await sketchSolver.solve({ sketch: projected({ dimensions: { d1: `radius arc = ${radius}` } }) });
    expect(result).toMatchObject({ status: "overconstrained", message });
  });
});

// Changes one width by an expression and checks that only what depends on it gets new records.
test("solves expressions, measures reference dimensions, and keeps the records that did not change", async () => {
  const { sketch } = addRectangle(addCircle(EMPTY_SKETCH, [50, 60], 4, { size: true }).sketch, [3, 4], [13, 9], {
    position: true,
    size: true,
  });
  // A sketch that already meets its constraints comes back as the same object.
  expect((await sketchSolver.solve({ sketch })).sketch).toBe(sketch);

  // The stored value of 1 is wrong on purpose: the solver must measure the diagonal again rather
  // than keep it.
  const diagonal = { id: "m9", name: "d9", kind: "distance", refs: ["p2", "p4"], value: 1, driven: true } as const;
  const dimensions = sketch.dimensions.map((each) =>
    each.name === "d4" ? Object.assign({}, each, { expression: "3 * w" }) : each,
  );
  const edited = { ...sketch, dimensions: [...dimensions, diagonal] };
  const result = await sketchSolver.solve({ sketch: edited, paramValues: [["w", 4]] });
  // With `w` at 4 the width becomes 3 * 4 = 12. The height stays 5, so the diagonal measures √(144
  // + 25) = 13.
  expect(result.sketch.dimensions.map(({ value }) => value)).toEqual([8, 3, 4, 12, 5, 13]);
  // Compares by identity, so even a copy with equal values would count as changed. Only the two
  // corners on the moving side may differ.
  const changed = result.sketch.entities.filter((entity, index) => entity !== edited.entities[index]);
  expect(changed.map(({ id }) => id)).toEqual(["p3", "p4"]);
});

describe("tells what is held", () => {
  const { sketch } = addRectangle(EMPTY_SKETCH, [3, 4], [13, 9], { position: true, size: true });

  test("everything, in order, when nothing can move", async () => {
    const result = await sketchSolver.solve({ sketch, analyze: true });
    expect(result).toMatchObject({ dof: 0, determined: sketch.entities.map(({ id }) => id) });
  });

  // In the first sketch the circle's radius is free, so the circle is missing from the list
  // although its centre is held. In the second `b` can slide along the level and takes `c` with
  // it, so only the locked `a` is held.
  test("points before curves when something can", async () => {
    const loose = addCircle(sketch, [3, 4], 2, { position: true }).sketch;
    const written = writtenSketch({ ...twoLines, constraints: ["fixed a", "horizontal a b", "vertical b c"] });
    expect((await sketchSolver.solve({ sketch: loose, analyze: true })).determined).toEqual(
      "p1 p2 p3 p4 p5 l1 l2 l3 l4".split(" "),
    );
    expect((await sketchSolver.solve({ sketch: written, analyze: true })).determined).toEqual(["a"]);
  });

  // Marks the limit of the analysis: with 120 loose points, 240 freedoms, it still answers that
  // nothing is held, while with 121 it gives null, which means not known rather than nothing.
  test.each([
    [120, []],
    [121, null],
  ])("of %d loose points %o", async (count, determined) => {
    const points = Object.fromEntries(Array.from({ length: count }, (_, i): [string, Vec2] => [`p${i}`, [i, 0]]));
    const result = await sketchSolver.solve({ sketch: writtenSketch({ points }), analyze: true });
    expect(result).toMatchObject({ dof: 2 * count, determined });
  });
});
