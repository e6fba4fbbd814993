/*
 * Checks that sketches and the faces of a solid body become the right drawing entities. The sketch
 * tests look at layers, lone points and the axes of an ellipse. The face test goes there and back:
 * a body is built from a sketch, its flat faces become outlines, and these become sketches again
 * whose area must match that of the face.
 */
import { expect, it } from "vitest";

import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { SLANTED } from "#test/support/kernel/growing-model.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { ellipsePoint } from "./curve-points.ts";
import { faceOutlineToDrawingEntities } from "./from-face.ts";
import { sketchToDrawingEntities } from "./from-sketch.ts";
import { drawingToSketch } from "./to-sketch.ts";

it("puts construction on its layer or leaves it out, and keeps only the points that stand alone", () => {
  const { entities } = writtenSketch({
    points: { a: [0, 0], b: [4, 0], lone: [1, 1] },
    curves: {
      rim: { kind: "circle", center: "a", radius: 2 },
      axis: { kind: "line", a: "a", b: "b", construction: true },
    },
  });
  // The mark is added by hand as a construction point, so that there is a lone point of either
  // sort.
  const sketch = { entities: [...entities, { id: "mark", kind: "point", x: 2, y: 2, construction: true } as const] };
  const listed = (includeConstruction: boolean): string =>
    sketchToDrawingEntities(sketch, { includeConstruction })
      .map(({ kind, layer = "0" }) => `${kind} ${layer}`)
      .join();
  // Curves come before points. Points a and b are not listed because curves use them; b stays out
  // even where the axis, its only curve, is left out.
  expect([listed(true), listed(false)]).toEqual([
    "circle 0,line CONSTRUCTION,point 0,point CONSTRUCTION",
    "circle 0,point 0",
  ]);
});

it("makes the longer axis of an elliptic arc its first, and keeps its ends", () => {
  const [arc] = sketchToDrawingEntities(
    writtenSketch({
      points: { center: [1, 1], major: [3, 1], minor: [1, 6], start: [1, 6], end: [3, 1] },
      curves: {
        arc: { kind: "ellipticArc", center: "center", major: "major", minor: "minor", start: "start", end: "end" },
      },
    }),
  );
  if (arc?.kind !== "ellipse") throw new Error("No ellipse");
  // The half axes are 2 and 5, so the ratio is 2 / 5 = 0.4. The ends are compared as points, since
  // their angles depend on which axis is the first.
  expect(rounded([arc.ratio, ellipsePoint(arc, arc.start), ellipsePoint(arc, arc.end)])).toEqual([0.4, [1, 6], [3, 1]]);
});

/** A plate with a round end, and a back that is curved by a radius of 900 mm. */
const PLATE: WrittenSketch = {
  points: {
    a: [100, 0],
    b: [130, 0],
    c: [130, 20],
    d: [100, 20],
    tip: [130, 10],
    far: [100 + Math.sqrt(900 ** 2 - 100), 10],
  },
  curves: {
    low: { kind: "line", a: "a", b: "b" },
    end: { kind: "arc", center: "tip", start: "b", end: "c" },
    high: { kind: "line", a: "c", b: "d" },
    back: { kind: "arc", center: "far", start: "d", end: "a" },
  },
};

it.each([
  ["XY", onXY(3)],
  ["a slanted plane", SLANTED.ref],
])("draws the faces of a plate on %s so that their outlines close", async (_where, plane) => {
  const body = (
    await showModel(
      sketchStep("outline", PLATE, plane),
      extrudeStep("plate", "outline", { distance: 2 }),
      sketchStep("round", circles([120, 10, 4]), plane),
      extrudeStep("hole", "round", { operation: "cut", targetBodyId: "body:plate" }),
    )
  ).body("plate");
  // Picks the top and the bottom: 30 × 20 plus half a circle of radius 10 is about 757 before the
  // hole is cut, while a straight side has only 30 × 2 = 60.
  const caps = body.faces.filter(({ area }) => area > 500);
  expect(caps).toHaveLength(2);
  for (const face of caps) {
    const outline = faceOutlineToDrawingEntities(body, body.faces.indexOf(face));
    expect(outline.map(({ kind }) => kind).toSorted()).toEqual(["arc", "arc", "circle", "line", "line"]);
    const { sketch, stats } = drawingToSketch(outline, { scaleToMm: 1 });
    // The four outer curves have eight ends, and four of these meet an end that is already there.
    // The circle has no ends to connect.
    expect(stats.connected).toBe(4);
    // The largest region is the one to compare, since the circle of the hole may bound a region of
    // its own.
    expect(Math.max(...sketchProfiles(sketch).map(({ area }) => area))).toBeCloseTo(face.area, 1);
  }
  const round = body.faces.findIndex(({ surface }) => surface === "cylinder");
  expect(() => faceOutlineToDrawingEntities(body, round)).toThrow("Only planar faces can be exported as a DXF outline");
});
