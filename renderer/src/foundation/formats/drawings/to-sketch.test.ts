/*
 * Feeds drawings to the conversion into sketches and checks what comes out. Closed shapes must
 * give one region of a known area, both straight from the drawing and after a trip back through
 * drawing entities. The other tests cover ends that meet only roughly, entities that are too small
 * or too far to keep, and the choice of the unit.
 */
import { expect, it } from "vitest";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { validateSketch } from "#foundation/model/sketch/validate-sketch.ts";
import { onXY } from "#test/support/kernel/solid-steps.ts";

import type { DrawingEntity, DrawingSpline } from "./drawing-entity.ts";
import { resolveDrawingUnits } from "./drawing-units.ts";
import { sketchToDrawingEntities } from "./from-sketch.ts";
import { drawingToSketch, drawingToSketchFeature } from "./to-sketch.ts";

const { PI, SQRT1_2 } = Math;
const line = (a: Vec2, b: Vec2): DrawingEntity => ({ kind: "line", a, b });
/**
 * An empty spline of degree 2 unless told otherwise; the given fields come last and win.
 */
const spline = (fields: Partial<DrawingSpline>): DrawingEntity => ({
  kind: "spline",
  degree: 2,
  controlPoints: [],
  knots: [],
  weights: null,
  fitPoints: [],
  closed: false,
  ...fields,
});

// oxfmt-ignore
it.each<[what: string, kinds: string, area: number, entities: DrawingEntity[]]>([
  ["a bulge outwards and one inwards", "line arc line arc", 20 + PI / 2 - (PI / 2 - 1), [{ kind: "polyline", points: [[0, 0], [10, 0], [10, 2], [0, 2]], bulges: [0, 1, 0, 1 - Math.SQRT2], closed: true }]],
  ["a bulge of three quarters", "arc line", 0.75 * PI + 0.5, [{ kind: "polyline", points: [[1, 0], [0, 1]], bulges: [-1 - Math.SQRT2, 0], closed: true }]],
  ["an arc across the x axis", "arc line", PI / 2, [{ kind: "arc", center: [0, 0], radius: 1, start: 1.5 * PI, end: PI / 2 }, line([0, 1], [0, -1])]],
  ["an arc all around", "circle", PI, [{ kind: "arc", center: [0, 0], radius: 1, start: 1, end: 1 + 2 * PI }]],
  ["an ellipse with a rounded end", "ellipse", 8 * PI, [{ kind: "ellipse", center: [1, 1], major: [0, 4], ratio: 0.5, start: 0, end: 6.283185 }]],
  ["a quarter ellipse", "ellipticArc line", 2 * PI - 4, [{ kind: "ellipse", center: [0, 0], major: [0, 4], ratio: 0.5, start: 0, end: PI / 2 }, line([0, 4], [-2, 0])]],
  ["a parabola", "spline line", 4 / 3, [spline({ controlPoints: [[-1, 0], [0, 2], [1, 0]], knots: [3, 3, 3, 7, 7, 7] }), line([1, 0], [-1, 0])]],
  ["a rational quarter circle", "spline line", PI / 4 - 0.5, [spline({ controlPoints: [[1, 0], [1, 1], [0, 1]], knots: [0, 0, 0, 1, 1, 1], weights: [1, SQRT1_2, 1] }), line([0, 1], [1, 0])]],
  ["a periodic spline", "spline", 10 / 3, [spline({ controlPoints: [[0, 0], [2, 0], [2, 2], [0, 2], [0, 0], [2, 0]], knots: [0, 1, 2, 3, 4, 5, 6, 7, 8], closed: true })]],
  ["a closed spline through points", "spline", PI, [spline({ fitPoints: Array.from({ length: 24 }, (_, step) => directionAt((step * PI) / 12)), closed: true })]],
])("makes a region of %s, also after it has been a drawing again", (_what, kinds, area, entities) => {
  // Scaling by 10 makes the areas 100 times as large; the offset must not change them.
  const { sketch } = drawingToSketch(entities, { scaleToMm: 10, offset: [5, -7] });
  expect(validateSketch(sketch)).toBeUndefined();
  // Points are left out, so this lists just the curves, in their order.
  expect(sketch.entities.flatMap(({ kind }) => (kind === "point" ? [] : kind)).join(" ")).toBe(kinds);
  // The sketch is in millimetres by now, so the second pass has a scale of 1.
  for (const each of [sketch, drawingToSketch(sketchToDrawingEntities(sketch), { scaleToMm: 1 }).sketch]) {
    // A single entry means exactly one region, whose area may differ by half a percent. The first
    // shape has 10 × 2 = 20, plus π/2 for the half circle outwards, less π/2 - 1 for the quarter
    // turn inwards on the opposite side.
    expect(sketchProfiles(each).map((region) => region.area / (100 * area))).toEqual([expect.closeTo(1, 2)]);
  }
});

/**
 * Moves a coordinate by up to 0.00005, so ends that should meet lie slightly apart.
 */
const written = (value: number): number => Number(value.toFixed(4));

it("closes slots that were written with four decimals", () => {
  // A fixed seed gives the same slots on each run.
  const random = seededRandom(1);
  const slots = Array.from({ length: 100 }, (): DrawingEntity[] => {
    const [x, y, turn] = [180 * random(), 180 * random(), 2 * PI * random()];
    const [cos, sin] = directionAt(turn);
    // From the slot's own axes, u along it and v across it, to the turned and shifted place in the
    // drawing.
    const at = (u: number, v: number): Vec2 => [written(x + u * cos - v * sin), written(y + u * sin + v * cos)];
    // A half circle whose ends follow from the rounded centre, so they differ a little from the
    // ends of the lines, which are rounded themselves.
    const end = (u: number, start: number): DrawingEntity => ({
      kind: "arc",
      center: at(u, 0),
      radius: 3,
      start,
      end: start + PI,
    });
    // Once around the slot: out along one side, round the far end, back along the other side and
    // round the near end.
    return [line(at(0, -3), at(10, -3)), end(10, turn - PI / 2), line(at(10, 3), at(0, 3)), end(0, turn + PI / 2)];
  });
  const drawing = [...slots.flat(), { kind: "point", p: [200, 0] } as const];
  // The 400 curves have 800 ends, and at each of the 400 corners the second end meets the first.
  // The lone point is counted apart.
  expect(drawingToSketch(drawing, { scaleToMm: 1 }).stats).toMatchObject({ curves: 400, connected: 400, points: 1 });
  // Without connecting, no ends are remembered, so each curve gets points of its own.
  expect(drawingToSketch(drawing, { scaleToMm: 1, connect: false }).stats.connected).toBe(0);
});

it("drops what is too small or too far to be drawn, and fails when that is all", () => {
  // In turn: a line that is too short, an arc of almost no length, a circle that is too small, a
  // line that reaches too far, and a spline with a single control point.
  const slivers: DrawingEntity[] = [
    line([200, 0], [200, 0.0001]),
    { kind: "arc", center: [0, 0], radius: 1, start: 0, end: 1e-5 },
    { kind: "circle", center: [0, 0], radius: 1e-5 },
    line([0, 0], [1e308, 0]),
    spline({ controlPoints: [[1, 1]] }),
  ];
  // The plain conversion counts what it drops and returns an empty sketch; the one that makes a
  // feature throws instead.
  expect(drawingToSketch(slivers, { scaleToMm: 1 })).toMatchObject({ sketch: { entities: [] }, stats: { dropped: 5 } });
  const step = { id: "s", name: "Sketch", plane: onXY(), drawing: { entities: slivers }, scaleToMm: 1 };
  expect(() => drawingToSketchFeature(step)).toThrow("The DXF file has no lines, arcs, circles");
});

// Code 3 has a factor but no name, code 11 has neither, and in the last case the override beats
// the inches of the file.
it.each([
  [1, null, 25.4, "inches (from the file)"],
  [3, null, 1_609_344, "unit code 3 (from the file)"],
  [11, null, 1, "no unit in the file: read as millimetres"],
  [1, 10, 10, "×10 to mm (chosen)"],
])("takes $INSUNITS %s with the override %s", (insunits, override, scale, label) => {
  expect(resolveDrawingUnits({ insunits }, override)).toMatchObject({ scale, label });
});
