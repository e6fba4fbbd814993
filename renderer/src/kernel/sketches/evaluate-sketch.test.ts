/*
 * Runs whole sketch features through the evaluator against a freshly made model and checks what it
 * leaves in the state. One test places plain curves on a principal plane. The others draw on a
 * plate whose hole differs from the circle recorded in the sketch, so that following a source, or
 * staying put without it, shows in the numbers. Each evaluation gets its own model, so no records
 * or warnings carry over.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { vecCross, vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { ProjectionSource, SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { addBlock, emptyModel, type EmptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { evaluateSketchFeature } from "./evaluate-sketch.ts";

/**
 * Source number i becomes projection `j(i+1)` and owns the one curve `k(i+1)`, so a drawn sketch
 * must name its projected curves k1, k2 and so on. Without sources the `projections` key is left
 * out altogether.
 */
const sketchStep = (
  sketch: WrittenSketch,
  plane: PlaneRef,
  sources: readonly ProjectionSource[] = [],
): SketchFeature => ({
  ...writtenSketch(sketch),
  id: "s",
  name: "Sketch 1",
  kind: "sketch",
  suppressed: false,
  plane,
  ...(sources.length > 0 && {
    projections: sources.map((source, i) => ({ id: `j${i + 1}`, source, entities: [`k${i + 1}`] })),
  }),
});

/**
 * Describes the top of the plate before it has a hole: 40 × 40 = 1600, with four side walls. The
 * face that the tests meet has the hole cut out, so it must be found although its area differs.
 */
const signature = {
  surface: "plane",
  normal: [0, 0, 1],
  centroid: [20, 20, 10],
  area: 1600,
  adjacentFaces: 4,
} as const;
const top: FaceRef = { bodyId: "body:block", key: "top", signature };

/**
 * The evaluator returns nothing; its result is read back from the state under the id of the
 * feature.
 */
function evaluate({ state, context }: EmptyModel, feature: SketchFeature) {
  evaluateSketchFeature(feature, state, context);
  const sketch = state.sketches.get(feature.id);
  if (!sketch) throw new Error("The sketch was not evaluated");
  return sketch;
}

/**
 * Nine numbers make a triangle, three to a corner, and half the length of the cross product of two
 * sides is its area. An empty list gives 0.
 */
function triangleArea(triangles: ArrayLike<number>): number {
  const point = (i: number): Vec3 => [triangles[i] ?? 0, triangles[i + 1] ?? 0, triangles[i + 2] ?? 0];
  let area = 0;
  for (let i = 0; i < triangles.length; i += 9) {
    area += vecLength(vecCross(vecSub(point(i + 3), point(i)), vecSub(point(i + 6), point(i)))) / 2;
  }
  return area;
}

it("places regions, their fill and all curves in space", () => {
  const model = emptyModel();
  const sketch = evaluate(
    model,
    sketchStep(
      {
        points: { m: [300, 50], n: [300, 60], a: [0, 0], b: [5, 5] },
        curves: {
          big: { kind: "circle", center: "m", radius: 200 },
          hole: { kind: "circle", center: "n", radius: 10 },
          axis: { kind: "line", a: "a", b: "b", construction: true },
        },
      },
      { kind: "plane", plane: "XZ", offset: 7 },
    ),
  );
  // The small circle lies inside the big one, so it is a hole of that region and also a region of
  // its own. The construction line bounds nothing, but is still among the curves below.
  expect(sketch.profiles.map(({ key, holes }) => [key, holes.length])).toEqual([
    ["big", 1],
    ["hole", 0],
  ]);
  const [ring] = sketch.profiles;
  // The hole takes 100 of 40000 parts, or 0.0025, while the tolerance is 0.0005; a fill that
  // covered the hole would therefore not match the area of the ring.
  expect(triangleArea(ring?.triangles ?? []) / (ring?.area ?? 0)).toBeCloseTo(1, 3);
  // The outline starts at angle 0, at 300 + 200 = 500 across and 50 up; on XZ the offset of 7
  // becomes y.
  expect(ring?.outline[0]).toEqual([500, 7, 50]);
  expect(sketch.curves.map(({ entityId, construction }) => [entityId, construction])).toEqual([
    ["big", false],
    ["hole", false],
    ["axis", true],
  ]);
  expect(model.state.sketchRegions.get("s")?.map(({ key }) => key)).toEqual(["big", "hole"]);
});

describe("a projected circle", () => {
  const CIRCLE: WrittenSketch = { points: { m: [20, 20] }, curves: { k1: { kind: "circle", center: "m", radius: 5 } } };
  // Recorded from the circle as drawn: its midpoint is at x = 20 − 5 = 15 and its length is 2π · 5
  // ≈ 31.4. The hole in the plate matches neither.
  const rim: ProjectionSource = {
    kind: "edge",
    ref: {
      bodyId: "body:block",
      key: "round|top",
      signature: { curve: "circle", midpoint: [15, 20, 10], length: 31.4, direction: null },
    },
  };

  // The cylinder starts below the plate and ends above it, from z = −5 to 15, so the cut goes
  // right through. Its axis is at x = 22, two away from the drawn centre.
  function evaluateOnPlate(holeRadius: number, source: ProjectionSource, drawn: WrittenSketch = CIRCLE) {
    const model = emptyModel();
    const { box, cut, cylinder } = solidMaker(model.context.oc);
    addBlock(model, cut(box([40, 40, 10]), cylinder(holeRadius, 20, [22, 20, -5])));
    const sketch = evaluate(model, sketchStep(drawn, { kind: "face", face: top }, [source]));
    return { sketch, warnings: model.warnings };
  }

  it("follows its hole to another place and size", () => {
    const { sketch, warnings } = evaluateOnPlate(7, rim);
    expect(warnings).toEqual([]);
    expect(sketch.projections).toEqual([{ id: "j1", status: "ok" }]);
    expect(sketch.profiles[0]?.area).toBeCloseTo(49 * Math.PI, 6);
    expect(sketch.projectedEntities).toEqual([
      { id: "m", kind: "point", x: expect.closeTo(22, 9), y: expect.closeTo(20, 9) },
      { id: "k1", kind: "circle", center: "m", radius: expect.closeTo(7, 9) },
    ]);
  });

  // The centre of the pin is no projected point; only the dimension ties it to `m`. As `m` goes
  // from 20 to 22, keeping the distance of 12 takes `n` from 32 to 34.
  it("takes along what is dimensioned from it", () => {
    const { sketch } = evaluateOnPlate(7, rim, {
      points: { ...CIRCLE.points, n: [32, 20] },
      curves: { ...CIRCLE.curves, pin: { kind: "circle", center: "n", radius: 1 } },
      dimensions: { d1: "distance m n = 12" },
    });
    const pin = sketch.profiles.find(({ key }) => key === "pin");
    expect(pin?.center[0]).toBeCloseTo(34, 2);
  });

  // The top face no longer stands for a single circle, the second edge key is not on the body, and
  // the third body does not exist. Each case gives one warning and leaves the circle at radius 5,
  // though the hole has 7.
  it.each<[name: string, source: ProjectionSource, warning: string]>([
    ["has another shape", { kind: "face", ref: top }, "The projected source changed shape; project it again"],
    ["is gone", { ...rim, ref: { ...rim.ref, key: "gone|top" } }, 'Missing reference: edge "gone|top" on "Block"'],
    ["has no body", { kind: "face", ref: { ...top, bodyId: "body:x" } }, 'Missing reference: body "body:x"'],
  ])("stays when its source %s", (_name, source, warning) => {
    const { sketch, warnings } = evaluateOnPlate(7, source);
    expect(warnings).toEqual([`Projected geometry j1: ${warning} — kept as it was`]);
    expect(sketch.profiles[0]?.area).toBeCloseTo(25 * Math.PI, 6);
    expect(sketch.projectedEntities).toBeUndefined();
  });
});
