/*
 * Solves small sketches through the shared solver and measures where their points end up, mostly
 * after one point is pulled towards a target. Such a pull is a wish and the constraints are rules:
 * a target out of reach still gives a solved sketch, with the point as near as it can get. The
 * last two tests build solvers of their own around a loader that fails or hands out a broken
 * library, as the shared one can't show that.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";

import { add2, dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { idAllocator } from "#foundation/model/sketch/ids.ts";
import { addDimension, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addSlotShape } from "#foundation/sketch-edit/shapes/slot.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { createSketchSolver } from "./sketch-solver.ts";
import { solveSketch } from "./solve-sketch.ts";
import { loadPlanegcs } from "./solving/load-planegcs.ts";
import { solveByLibrary } from "./solving/solve-by-library.ts";

/** Two links, 10 and 6 long, reach from the origin up to 16 and no nearer than 4. */
const arm = writtenSketch({
  points: { a: [0, 0], b: [8, 6], c: [14, 6] },
  curves: { ab: line("a", "b"), bc: line("b", "c") },
  constraints: ["coincident origin a"],
  dimensions: { d1: "distance ab = 10", d2: "distance bc = 6" },
});
const { sketch: rectangle } = addRectangle(EMPTY_SKETCH, [2, 3], [12, 8]);

/**
 * A missing point becomes NaN, which fails the comparisons below instead of passing for a real
 * place.
 */
const at = (sketch: Sketch, id: string): Vec2 => pointOf(entityMap(sketch), id) ?? [Number.NaN, Number.NaN];

/**
 * Expects the solve to succeed, so a test in which failure is a valid outcome has to call the
 * solver itself.
 */
async function drag(sketch: Sketch, pointId: string, target: Vec2): Promise<Sketch> {
  const result = await sketchSolver.solve({ sketch, drag: [{ pointId, target }] });
  expect(result.status).toBe("ok");
  return result.sketch;
}

describe("dragging", () => {
  test("moves only what goes along", async () => {
    const { sketch } = addRectangle(rectangle, [20, 3], [30, 8]);
    const dragged = await drag(sketch, "p3", [15, 10]);
    expect(at(dragged, "p3")).toEqual([15, 10]);
    expect(at(dragged, "p2")).toEqual([15, 3]);
    // Entities that stay put keep their identity, so comparing references counts the changed ones:
    // p3, p2 that shares its x, and the corner that shares its y. Lines refer to their points by
    // id and don't change, nor does the second rectangle.
    expect(dragged.entities.filter((entity, index) => entity !== sketch.entities[index])).toHaveLength(3);
  });

  // What is left over follows from the reach of 4 to 16. [0, 30] is 14 beyond 16, [-40, 9] is 41
  // away and so 25 beyond it, and [0.6, 0.8] is 1 away, which is 3 too near.
  test.each<[target: Vec2, left: number]>([
    [[9, 8], 0],
    [[-12, -3], 0],
    [[0, 30], 14],
    [[-40, 9], 25],
    [[0.6, 0.8], 3],
  ])("an arm reaches for %o as far as its links allow", async (target, left) => {
    const dragged = await drag(arm, "c", target);
    expect(dist2(at(dragged, "a"), at(dragged, "b"))).toBeCloseTo(10, 8);
    expect(dist2(at(dragged, "b"), at(dragged, "c"))).toBeCloseTo(6, 8);
    expect(dist2(at(dragged, "c"), target)).toBeCloseTo(left, 2);
  });

  test("swings a rod round when its end is pulled straight through the pivot", async () => {
    const rod = writtenSketch({
      points: { a: [0, 0], b: [8, 6] },
      constraints: ["coincident origin a"],
      dimensions: { d1: "distance a b = 10" },
    });
    // The target lies exactly opposite [8, 6], so the straight way there leads through the pivot,
    // where the rod would have no length.
    expect(dist2(at(await drag(rod, "b", [-8, -6]), "b"), [-8, -6])).toBeCloseTo(0, 4);
    // This target is 25 from the pivot, and the nearest place on the circle of radius 10 is again
    // [-8, -6].
    expect(dist2(at(await drag(rod, "b", [-20, -15]), "b"), [-8, -6])).toBeCloseTo(0, 2);
  });

  test("keeps every link of any chain, and leaves nothing to solve", async () => {
    // Sevenths give coordinates that aren't round, up to about 71 either way.
    const coordinate = fc.integer({ min: -500, max: 500 }).map((value) => value / 7);
    const position = fc.tuple(coordinate, coordinate);
    // Places are unique, as two equal neighbours would make a link of length zero, which has no
    // direction.
    const chain = fc.uniqueArray(position, { minLength: 3, maxLength: 9, selector: ([x, y]) => `${x} ${y}` });
    await fc.assert(
      fc.asyncProperty(chain, position, async (places, target) => {
        const ids = places.map((_, i) => `p${i}`);
        const links = ids.slice(1).map((id, i) => [`p${i}`, id] as const);
        const sketch = writtenSketch({
          points: Object.fromEntries(places.map((place, i) => [`p${i}`, place])),
          curves: Object.fromEntries(links.map(([a, b]) => [`${a}-${b}`, line(a, b)])),
          constraints: ["fixed p0"],
          dimensions: Object.fromEntries(
            links.map(([a, b], i) => [
              `d${i}`,
              `distance ${a} ${b} = ${dist2(places[i] ?? [0, 0], places[i + 1] ?? [0, 0])}`,
            ]),
          ),
        });
        const dragged = await drag(sketch, ids.at(-1) ?? "", target);
        const lengths = links.map(([a, b]) => dist2(at(dragged, a), at(dragged, b)));
        lengths.forEach((length, i) => expect(length).toBeCloseTo(sketch.dimensions[i]?.value ?? 0, 7));
        // Solving again without a drag must return the same object, so the dragged chain has to
        // meet its dimensions well enough that no point is moved once more.
        expect((await sketchSolver.solve({ sketch: dragged })).sketch).toBe(dragged);
      }),
      { seed: 1 },
    );
  });

  test("keeps the far wheel of a belt within reach while the belt is pulled round the near one", async () => {
    const drawn = writtenSketch({
      points: { o: [0, 0], far: [100, 30], a: [-4, 20], b: [98, 40], c: [8, -18], d: [104, 21] },
      curves: {
        near: { kind: "arc", center: "o", start: "a", end: "c" },
        wheel: { kind: "arc", center: "far", start: "d", end: "b" },
        ab: line("a", "b"),
        cd: line("c", "d"),
      },
      constraints: [
        "coincident o origin",
        "tangent near ab",
        "tangent wheel ab",
        "tangent near cd",
        "tangent wheel cd",
      ],
      dimensions: { d1: "diameter near = 40", d2: "diameter wheel = 20" },
    });
    // The points are drawn only roughly: a is about 20.4 from o, where the diameter of 40 asks for
    // 20. Solving first makes the drags start from a belt that fits.
    const { sketch: belt } = await sketchSolver.solve({ sketch: drawn });
    // These run round the near wheel from its right over the top to its left, each of them outside
    // its radius of 20.
    const targets: readonly Vec2[] = [
      [37, 6],
      [25, 25],
      [0, 29],
      [-15, 21],
      [-22, 3],
    ];
    const dragged = await Promise.all(targets.map((target) => drag(belt, "c", target)));
    // No dimension sets the distance between the wheels, so the far one may move, but it mustn't
    // run off along the belt.
    for (const sketch of dragged) expect(dist2(at(sketch, "far"), at(belt, "far"))).toBeLessThan(250);
  });

  test("swings a slot about its end on the origin when the arc of the other one is dragged", async () => {
    const composer = new SketchComposer(EMPTY_SKETCH);
    addSlotShape(composer, { pos: [0, 0] }, { pos: [40, 0] }, 10, {});
    const { sketch } = composer.result();
    // Ties p1 to the origin, so that the slot can't simply be shifted along with the pull.
    const held = { id: "held", kind: "coincident", refs: ["p1", "origin"] } as const;
    const targets = ["p2", "p5", "p6"].map((pointId) => ({ pointId, target: add2(at(sketch, pointId), [3, 20]) }));
    const slot = { ...sketch, constraints: [...sketch.constraints, held] };
    const swung = (await sketchSolver.solve({ sketch: slot, drag: targets })).sketch;
    // The target is [40, 0] moved by [3, 20]. It is about 47 from the origin, so the slot has to
    // get longer as well as turn.
    expect(dist2(at(swung, "p2"), [43, 20])).toBeLessThan(1);
  });

  test("keeps the width of a slot that is swung by one of its ends", async () => {
    const composer = new SketchComposer(EMPTY_SKETCH);
    addSlotShape(composer, { pos: [0, 0] }, { pos: [40, 0] }, 10, {});
    const dragged = await drag(composer.result().sketch, "p2", [7, 39]);
    expect(dist2(at(dragged, "p2"), [7, 39])).toBeCloseTo(0, 4);
    // The 10 given to the shape is the distance from p1 to p3, which a swing by nearly a right
    // angle must not change.
    expect(dist2(at(dragged, "p1"), at(dragged, "p3"))).toBeCloseTo(10, 4);
  });

  test("neither swings nor widens a slot whose corner is held to the origin for a small pull at its end", async () => {
    const composer = new SketchComposer(EMPTY_SKETCH);
    addSlotShape(composer, { pos: [76, 48] }, { pos: [118, 60] }, 3.5, {});
    const drawn = composer.result().sketch;
    // The dimension takes the distance that p3 already has, so the slot fits before the drag. It
    // keeps p3 on a circle about the origin but doesn't stop the slot from turning.
    const slot = addDimension(drawn, idAllocator(drawn), "distance", ["origin", "p3"], Math.hypot(...at(drawn, "p3")));
    const [x, y] = at(slot, "p1");
    const dragged = await drag(slot, "p1", [x - 0.5, y - 2.5]);
    // The pull is only about 2.5 long, while the ends are some 44 apart: a swing would carry the
    // far end much further than 6.
    for (const id of ["p2", "p5", "p6"]) expect(dist2(at(dragged, id), at(slot, id))).toBeLessThan(6);
  });

  test("resizes equal arcs between ends that are held", async () => {
    const arcs = writtenSketch({
      points: { m: [0, 0], a: [-3, 4], b: [3, 4], n: [20, 0], c: [17, 4], d: [23, 4] },
      curves: {
        first: { kind: "arc", center: "m", start: "b", end: "a" },
        second: { kind: "arc", center: "n", start: "d", end: "c" },
      },
      constraints: ["fixed a", "fixed b", "equal first second"],
    });
    // With a and b fixed, moving m from [0, 0] to [0, 2] takes the radius from 5 to about 3.6. The
    // second arc has to follow, which it can because its points are free.
    expect(dist2(at(await drag(arcs, "m", [0, 2]), "m"), [0, 2])).toBeCloseTo(0, 4);
  });

  test("leaves a locked point where it is", async () => {
    const locked = writtenSketch({ points: { a: [1, 2] }, constraints: ["fixed a"] });
    expect(await drag(locked, "a", [5, 5])).toBe(locked);
  });

  test("shrinks no curve until it can't be seen, and still moves those that were small", async () => {
    // The left side is at x = 2, so this target asks for a width of 0.015. That fails for the
    // rectangle, which starts 10 wide, but not for the sliver, which starts at 0.02.
    const narrow = { drag: [{ pointId: "p3", target: [2.015, 8] }] } as const;
    expect(await sketchSolver.solve({ sketch: rectangle, ...narrow })).toMatchObject({ status: "failed" });
    const { sketch: sliver } = addRectangle(EMPTY_SKETCH, [2, 3], [2.02, 8]);
    expect(await sketchSolver.solve({ sketch: sliver, ...narrow })).toMatchObject({ status: "ok" });
  });

  test("gives the answers of a fresh solve, also when the sketch changes on the way", async () => {
    const library = await loadPlanegcs();
    // Has one constraint less, so the third request differs from the second in its sketch alone,
    // and the fourth goes back to the full one.
    const loose = { ...rectangle, constraints: rectangle.constraints.slice(1) };
    const steps: readonly (readonly [Sketch, Vec2])[] = [
      [rectangle, [14, 9]],
      [rectangle, [15, 11]],
      [loose, [15, 11]],
      [rectangle, [15, 12]],
    ];
    const requests = steps.map(([sketch, target]) => ({ sketch, drag: [{ pointId: "p3", target }] }));
    // The requests go out together, without waiting for one another, so what the solver keeps from
    // one must not show in the answer to the next.
    const answers = await Promise.all(requests.map((request) => sketchSolver.solve(request)));
    answers.forEach((answer, index) => {
      const { ms: _, ...fresh } = solveSketch(solveByLibrary(library), requests[index] ?? { sketch: EMPTY_SKETCH });
      expect(answer).toMatchObject(fresh);
    });
  });
});

test("tells every caller why the library did not load", async () => {
  const solver = createSketchSolver(() => Promise.reject(new Error("no such file")));
  const message = "Sketch solver failed to load: no such file";
  await expect(solver.solve({ sketch: rectangle })).rejects.toThrow(message);
  // Asked twice, since a later caller must get the reason too and not just the first one.
  await expect(solver.solve({ sketch: rectangle })).rejects.toThrow(message);
});

test("goes on with a new library when one has run out of memory", async () => {
  const library = await loadPlanegcs();
  // Stands in for the class and throws as soon as a system is constructed, before any solving.
  const exhausted = new Proxy(library.GcsSystem, {
    construct() {
      throw new WebAssembly.RuntimeError("Aborted(OOM)");
    },
  });
  const libraries = [{ GcsSystem: exhausted }, library];
  // The first load gets the exhausted library and later ones the working one, so a second answer
  // from the library proves that it was loaded again.
  const solver = createSketchSolver(async () => libraries.shift() ?? library);
  // Only what is hard to solve gets as far as the library.
  const impossible = writtenSketch({
    points: { a: [0, 0], b: [8, 6] },
    dimensions: { d1: "distance a b = 10", d2: "horizontalDistance a b = 12" },
  });
  const solve = async (): Promise<string | null> => (await solver.solve({ sketch: impossible })).message;
  // The crash comes back as a message in a normal result, not as a rejection.
  expect(await solve()).toBe("The solver failed: Aborted(OOM)");
  // This is a real verdict on the sketch: points 10 apart can't be 12 apart horizontally.
  expect(await solve()).toBe("The sketch could not be solved with these values");
});
