/*
 * Checks which axis or plane comes out of each kind of reference, and which message comes out
 * where none can. One model, built as the module loads, serves both tables, so no row may change
 * it. A row holds either the expected point and direction or the text of the error. Several
 * references carry geometry that does not fit the model, so a row passes only if the answer is
 * read from the model itself.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { frameFromNormal, principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { evaluateSketchFeature } from "#kernel/sketches/evaluate-sketch.ts";
import { addBlock, answerOrMessage, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { resolveAxis, resolvePlane } from "./resolve-axis-and-plane.ts";

/** A block with a hole along Y, one with a bevel, a sketch on the plane XZ, and a construction plane and axis. */
function openModel() {
  const model = emptyModel();
  const { state, context } = model;
  const solids = solidMaker(context.oc);
  const { box, cut, cylinder } = solids;
  // The block fills 0 to 40, 0 to 30 and 0 to 10. The cylinder starts at y = -5 and ends at y =
  // 35, so it cuts right through and leaves a round rim at y = 0, centred on [10, 0, 5].
  addBlock(model, cut(box([40, 30, 10]), cylinder(2, 40, [10, -5, 5], [0, 1, 0])));
  // The bevel from [20, 7] to [17, 10] takes away the upright edge at x = 20, y = 10, which is the
  // one that `lostEdge` names.
  const bevelled = solids.prism(
    [
      [0, 0],
      [20, 0],
      [20, 7],
      [17, 10],
      [0, 10],
    ],
    6,
  );
  addBlock(model, bevelled, "body:bevelled");
  // On XZ at offset 4, the first coordinate becomes x, the second z, and y is 4: the start of `l`
  // at [1, 2] lands on [1, 4, 2]. The line `short` is only 0.05 long, to fall below the least
  // length.
  const sketch = writtenSketch({
    points: { a: [1, 2], b: [1, 6], c: [1.05, 2], m: [0, 0] },
    curves: {
      l: { kind: "line", a: "a", b: "b" },
      short: { kind: "line", a: "a", b: "c" },
      round: { kind: "circle", center: "m", radius: 3 },
    },
  });
  const plane = { kind: "plane", plane: "XZ", offset: 4 } as const;
  evaluateSketchFeature(
    { ...sketch, id: "s", name: "Sketch 1", kind: "sketch", suppressed: false, plane },
    state,
    context,
  );
  const frame = frameFromNormal([0, 0, 1], [0, 0, 8]);
  // The centre differs from the origin of the frame, [0, 0, 8], so that the rows show which of the
  // two is taken: the origin for an axis, the centre for a plane.
  state.datums.set("p", { featureId: "p", kind: "plane", frame, center: [3, 3, 8], size: 10 });
  state.datums.set("x", { featureId: "x", kind: "axis", frame, center: [3, 3, 8], size: 10 });
  return model;
}

const { state, context } = openModel();

/**
 * Nothing on the block is 1 long, so this signature cannot lead to an edge and the key has to.
 */
const edge = (key: string, midpoint: Vec3 = [0, 0, 0]): EdgeRef => ({
  bodyId: "body:block",
  key,
  signature: { curve: "line", midpoint, length: 1, direction: null },
});
/**
 * Recorded when the corner stood at x = 22 and was 8 high; now it would be at x = 20 and 6 high.
 * The expected point keeps the recorded height of 4, not the present middle of 3, and the
 * direction keeps its downward sign.
 */
const lostEdge: EdgeRef = {
  bodyId: "body:bevelled",
  key: "back|right",
  signature: { curve: "line", midpoint: [22, 10, 4], length: 8, direction: [0, 0, -1] },
};
const face = (key: string): FaceRef => ({
  bodyId: "body:block",
  key,
  signature: { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 },
});
/**
 * Unlike the construction axis in the model, which points along Z from [0, 0, 8]; a result along X
 * would mean that this copy was used.
 */
const line = { point: [0, 0, 0], dir: [1, 0, 0] } as const;

it.each<[name: string, ref: AxisRef, axis: { point: Vec3; dir: Vec3 } | string]>([
  ["the world", { kind: "world", axis: "Y", origin: [1, 2, 3] }, { point: [1, 2, 3], dir: [0, 1, 0] }],
  ["a construction axis", { kind: "construction", featureId: "x", line }, { point: [0, 0, 8], dir: [0, 0, 1] }],
  ["a plane", { kind: "construction", featureId: "p", line }, 'Missing reference: construction axis "p"'],
  ["a straight edge", { kind: "edge", edge: edge("left|top") }, { point: [0, 15, 10], dir: [0, 1, 0] }],
  ["a round edge", { kind: "edge", edge: edge("front|round") }, { point: [10, 0, 5], dir: [0, 1, 0] }],
  ["an edge that is bevelled now", { kind: "edge", edge: lostEdge }, { point: [20, 10, 4], dir: [0, 0, -1] }],
  ["a sketch line", { kind: "sketchLine", featureId: "s", entityId: "l" }, { point: [1, 4, 2], dir: [0, 0, 1] }],
  ["a short line", { kind: "sketchLine", featureId: "s", entityId: "short" }, "The axis line is too short"],
  [
    "a sketch circle",
    { kind: "sketchLine", featureId: "s", entityId: "round" },
    "An axis must be a straight sketch line",
  ],
  ["no line", { kind: "sketchLine", featureId: "s", entityId: "gone" }, 'Missing reference: line "gone" of "Sketch 1"'],
  ["no sketch", { kind: "sketchLine", featureId: "t", entityId: "l" }, 'Missing reference: sketch "t"'],
])("takes the axis of %s", (_name, ref, axis) => {
  // Errors come back as their message, so one comparison serves both sorts of row. `rounded` is a
  // constant defined further down, which works because this callback runs only after the module
  // has loaded.
  expect(answerOrMessage(() => rounded(resolveAxis(context, state, ref)))).toEqual(axis);
});

it.each<[name: string, ref: PlaneRef, plane: { point: Vec3; normal: Vec3 } | string]>([
  ["the world", { kind: "plane", plane: "XZ", offset: 4 }, { point: [0, 4, 0], normal: [0, 1, 0] }],
  [
    "a construction plane",
    { kind: "construction", featureId: "p", frame: principalPlaneFrame("XY", 0) },
    { point: [3, 3, 8], normal: [0, 0, 1] },
  ],
  ["a flat face", { kind: "face", face: face("left") }, { point: [0, 15, 5], normal: [-1, 0, 0] }],
  ["a round face", { kind: "face", face: face("round") }, "The reference face must be planar"],
])("takes the plane of %s", (_name, ref, plane) => {
  expect(answerOrMessage(() => rounded(resolvePlane(context, state, ref)))).toEqual(plane);
});

/** Without the last digits, and the sign of zeros. */
const rounded = (value: object): unknown =>
  JSON.parse(
    JSON.stringify(value, (_key, part: unknown) => (typeof part === "number" ? Number(part.toFixed(6)) + 0 : part)),
  );
