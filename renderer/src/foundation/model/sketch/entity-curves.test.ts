/*
 * Checks the curves made from sketch entities by evaluating them at their start, middle and end,
 * and checks which entities give no curve at all. A shared set of points stands in every sketch,
 * so the cases name points by id and the expected places follow from the coordinates. The last
 * test covers a whole sketch, with its filters and the contours of a text.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";

import { entityCurve, sketchCurves } from "./entity-curves.ts";
import { entityMap, type CurveEntity, type PointEntity, type SketchEntity } from "./sketch.ts";

const point = (id: string, x: number, y: number): PointEntity => ({ id, kind: "point", x, y });

/**
 * Seen from c, east and north are 10 away, far is 4 away in the direction of north, and odd is 5
 * away (3 across, 4 up).
 */
const POINTS = [point("c", 1, 1), point("east", 11, 1), point("north", 1, 11), point("far", 1, 5), point("odd", 4, 5)];

const curveOf = (entity: CurveEntity): Curve2D | undefined =>
  entityCurve(entityMap({ entities: [...POINTS, entity] }), entity);

describe("an entity as a curve", () => {
  // Arcs run counter-clockwise. From east to north is a quarter turn with its middle at 45
  // degrees, √50 from c along both axes; from north to east is 270 degrees with its middle at 225.
  // North and far lie in the same direction, which makes a whole turn. The control spline is a
  // quadratic with its middle at x = (1 + 2·1 + 11) / 4 = 3.5.
  it.each<{ name: string; entity: CurveEntity; start: Vec2; middle: Vec2; end: Vec2 }>([
    {
      name: "a line",
      entity: { id: "l1", kind: "line", a: "c", b: "east" },
      start: [1, 1],
      middle: [6, 1],
      end: [11, 1],
    },
    {
      name: "a circle",
      entity: { id: "c1", kind: "circle", center: "c", radius: 2 },
      start: [3, 1],
      middle: [-1, 1],
      end: [3, 1],
    },
    {
      name: "an arc",
      entity: { id: "a1", kind: "arc", center: "c", start: "east", end: "north" },
      start: [11, 1],
      middle: [1 + Math.sqrt(50), 1 + Math.sqrt(50)],
      end: [1, 11],
    },
    {
      name: "an arc the long way round",
      entity: { id: "a1", kind: "arc", center: "c", start: "north", end: "east" },
      start: [1, 11],
      middle: [1 - Math.sqrt(50), 1 - Math.sqrt(50)],
      end: [11, 1],
    },
    {
      name: "an arc back to its start, whose end only gives the direction",
      entity: { id: "a1", kind: "arc", center: "c", start: "north", end: "far" },
      start: [1, 11],
      middle: [1, -9],
      end: [1, 11],
    },
    {
      name: "an ellipse whose minor point stands askew",
      entity: { id: "e1", kind: "ellipse", center: "c", major: "north", minor: "odd" },
      start: [1, 11],
      middle: [1, -9],
      end: [1, 11],
    },
    {
      name: "an elliptic arc",
      entity: { id: "e1", kind: "ellipticArc", center: "c", major: "east", minor: "far", start: "far", end: "east" },
      start: [1, 5],
      middle: [1 - 10 * Math.SQRT1_2, 1 - 4 * Math.SQRT1_2],
      end: [11, 1],
    },
    {
      name: "a fit spline with a handle",
      entity: { id: "s1", kind: "spline", mode: "fit", points: ["c", "east"], handles: ["north", null] },
      start: [1, 1],
      middle: [4.125, 6.625],
      end: [11, 1],
    },
    {
      name: "a control spline",
      entity: { id: "s1", kind: "spline", mode: "control", points: ["c", "north", "east"] },
      start: [1, 1],
      middle: [3.5, 6],
      end: [11, 1],
    },
  ])("is right for $name", ({ entity, start, middle, end }) => {
    const curve = curveOf(entity);
    expect(curve).toBeDefined();
    for (const [t, [x, y]] of [
      [0, start],
      [0.5, middle],
      [1, end],
    ] as const) {
      // NaN is close to no number, so a missing curve fails here too.
      const found = curve ? curvePoint(curve, t) : [NaN, NaN];
      expect(found[0]).toBeCloseTo(x, 9);
      expect(found[1]).toBeCloseTo(y, 9);
    }
  });

  // The ellipse has its major point on its centre, so one radius is 0. The fit spline still has
  // two points that exist, but must not be drawn through those alone.
  it.each<CurveEntity>([
    { id: "l1", kind: "line", a: "c", b: "gone" },
    { id: "e1", kind: "ellipse", center: "c", major: "c", minor: "far" },
    { id: "e1", kind: "ellipticArc", center: "c", major: "east", minor: "far", start: "gone", end: "east" },
    { id: "s1", kind: "spline", mode: "fit", points: ["c", "gone", "east"] },
    { id: "s1", kind: "spline", mode: "control", points: ["c"] },
  ])("is nothing without its points or a size: $kind", (entity) => {
    expect(curveOf(entity)).toBeUndefined();
  });
});

it("lists the curves of a sketch, each contour of a text by itself", () => {
  // Two closed contours, a square and a triangle, so the text must give two curves.
  const outline = "M0 0L1 0L1 1L0 1ZM2 0L3 0L3 1Z";
  const entities: SketchEntity[] = [
    ...POINTS,
    { id: "l1", kind: "line", a: "c", b: "east", construction: true },
    { id: "t1", kind: "text", anchor: "c", text: "x", font: "inter", outline, height: 4, angle: 90 },
    { id: "l2", kind: "line", a: "c", b: "gone" },
    { id: "l3", kind: "line", a: "c", b: "north" },
  ];
  const ids = (options?: Parameters<typeof sketchCurves>[1]) => sketchCurves({ entities }, options).map(({ id }) => id);
  // By default l1 is left out as construction, and l2 because its end point does not exist.
  expect(ids()).toEqual(["t1.0", "t1.1", "l3"]);
  expect(ids({ includeConstruction: true, includeText: false })).toEqual(["l1", "l3"]);
  const letter = sketchCurves({ entities })[1];
  expect(letter?.entityId).toBe("t1");
  // A third of the way along the triangle is its second corner, (3, 0). Height 4 scales that to
  // (12, 0), the angle of 90 degrees turns it to (0, 12), and the anchor at (1, 1) moves it to (1,
  // 13).
  expect(letter && curvePoint(letter.curve, 1 / 3)).toEqual([expect.closeTo(1, 12), expect.closeTo(13, 12)]);
});
