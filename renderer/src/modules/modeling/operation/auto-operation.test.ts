/*
 * Checks which operation is proposed for a profile from where it lies among bodies, and the
 * searches behind that: bodies in the path of an extrusion, and the face under a profile. Most
 * cases put one small square at a chosen place in a hand-made evaluation, so that no kernel has to
 * run. The last ones go through startExtrude, to see that the body drawn on and the distance reach
 * the command.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { startExtrude } from "../extrude/state.ts";

import { autoOperation } from "./auto-operation.ts";
import { bodiesHitByProfileExtrusion } from "./extrusion-path.ts";
import { faceUnderSketchProfile } from "./face-under-profile.ts";

/**
 * The sheet is 1 mm thin and floats from z 3 to z 4, which makes it easy to step over when a long
 * path is sampled.
 */
const bodies = [boxBody("block", [0, 0, 0], [20, 20, 10]), boxBody("sheet", [30, 0, 3], [50, 20, 4])];
const profile = { kind: "sketch", featureId: "square" } as const;

/** A level square of 4 mm. */
function withSquareAt([x, y, z]: Vec3) {
  const at = (dx: number, dy: number): Vec3 => [x + dx, y + dy, z];
  // Counter-clockwise seen from above. The two triangles below share the diagonal from a to c and
  // are laid out as nine numbers each, as samplesOf reads them.
  const [a, b, c, d] = [at(-2, -2), at(2, -2), at(2, 2), at(-2, 2)];
  const sketch: EvaluatedSketch = {
    featureId: "square",
    frame: principalPlaneFrame("XY", z),
    curves: [],
    profiles: [
      { key: "r", outline: [a, b, c, d], holes: [], triangles: [a, b, c, a, c, d].flat(), center: at(0, 0), area: 16 },
    ],
  };
  return { ...EMPTY_EVALUATION, bodies, sketches: [sketch] };
}

// With its centre at x 21.5 the square runs from 19.5 to 23.5, so less than half is inside and it
// joins. At 22 it starts exactly at the side, x 20, and the outward nudge of 0.001 mm takes it in.
// Above the top, 0.00005 is within the coplanar limit of 0.0001 and 0.0002 is not.
it.each<[string, Vec3, string]>([
  ["inside", [10, 10, 5], "cut"],
  ["with its rim inside", [21.5, 10, 5], "join"],
  ["against its side", [22, 10, 5], "join"],
  ["on its top, within the tolerance", [10, 10, 10.000_05], "join"],
  ["under its bottom", [10, 10, 0], "join"],
  ["just above it", [10, 10, 10.0002], "new"],
  ["beside it", [25, 10, 5], "new"],
])("proposes for a profile %s", (_, centre, operation) => {
  // toEqual takes an undefined id for a missing one, which is what a proposal for a new body has.
  const targetBodyId = operation === "new" ? undefined : "block";
  expect(autoOperation(withSquareAt(centre), [profile])).toEqual({ operation, targetBodyId });
});

// The square at z 50 plays no part: a face names its own body.
it.each(["-x", "+x", "-y", "+y", "-z", "+z"])("joins what is made of the face %s to its body", (key) => {
  const face = faceRefAt({ bodies }, "block", key);
  expect(face && autoOperation(withSquareAt([0, 0, 50]), [{ kind: "face", face }]).operation).toBe("join");
});

// The depths are spread over the stretch beside the sheet, z 3 to 4. Nine of them over the full
// 100 000 mm would lie 11 111 mm apart. A distance of 3 just reaches the bottom, which is no
// overlap.
it.each([
  [10, ["sheet"]],
  [100_000, ["sheet"]],
  [3, []],
])("finds a thin body in the path of %s mm", (distance, hit) => {
  expect(bodiesHitByProfileExtrusion(withSquareAt([40, 10, 0]), profile, 0, distance)).toEqual(hit);
});

it("finds the face under a part of a profile, but none that the profile only touches", () => {
  // At 21.98 the square overlaps the block by 0.02 mm, but its samples are pulled inwards and the
  // leftmost is at about x 20.05, already off the face.
  const found = [21.5, 21.98, 22].map((x) => faceUnderSketchProfile(withSquareAt([x, 10, 0]), profile)?.faceKey);
  expect(found).toEqual(["-z", undefined, undefined]);
});

it("answers at once for the many circles of a perforated plate", { timeout: 4000 }, () => {
  const [block] = bodies;
  const top = block?.faces.find(({ key }) => key === "+z");
  // Level with the block's top but beside it, so no sample ever hits and the search can't end
  // early.
  const evaluation = withSquareAt([40, 10, 10]);
  const [sketch] = evaluation.sketches;
  const [square] = sketch?.profiles ?? [];
  if (!block || !top || !sketch || !square) throw new Error("The block or the sketch is incomplete");
  const [from, to] = [3 * top.triangleStart, 3 * (top.triangleStart + top.triangleCount)];
  const quad = Array.from(block.mesh.indices.subarray(from, to));
  const corners = Array.from({ length: 60_000 }, () => quad).flat();
  const plate = {
    ...block,
    mesh: { ...block.mesh, indices: Uint32Array.from(corners) },
    faces: [{ ...top, triangleStart: 0, triangleCount: corners.length / 3 }],
  };
  // 16 copies of two triangles make 32 for each circle. Shared among 900 circles, the limit of
  // 1000 samples leaves one triangle each, which gives eight points with the centre.
  const circle = { ...square, triangles: Array.from({ length: 16 }, () => Array.from(square.triangles)).flat() };
  const circles = { ...sketch, profiles: Array.from({ length: 900 }, () => circle) };
  expect(faceUnderSketchProfile({ ...evaluation, bodies: [plate], sketches: [circles] }, profile)).toBeNull();
});

it("joins what is drawn on a face to its body, not to one that stands there too", () => {
  const floor = boxBody("floor", [0, 0, -5], [20, 20, 0]);
  // The floor comes last, and the block's bottom lies in the same plane, so the order of bodies
  // alone would pick the block.
  const evaluation = { ...withSquareAt([19, 10, 0]), bodies: [...bodies, floor] };
  const face = faceRefAt(evaluation, "floor", "+z");
  if (!face) throw new Error("The floor has no top");
  const sketch = sketchStep("square", rectangle([17, 8], 4, 4), { kind: "face", face });
  expect(startExtrude(profile, [sketch], evaluation).contact).toMatchObject({ bodyId: "floor", sign: 1 });
});

// The distance is negative because the cut runs against the normal of the face. It is rounded up
// to a thousandth: 3.333 would leave a thin skin of a wall of 10/3 mm.
it.each([
  [4, -4],
  [10 / 3, -3.334],
  // 3/32 in
  [2.38125, -2.382],
])("cuts through the whole wall of %s mm that a profile is drawn on", (thickness, distance) => {
  const sheet = boxBody("sheet", [0, 0, 0], [20, 20, thickness]);
  const evaluation = { ...withSquareAt([10, 10, thickness]), bodies: [sheet] };
  const face = faceRefAt(evaluation, "sheet", "+z");
  if (!face) throw new Error("The sheet has no top");
  const sketch = sketchStep("square", rectangle([8, 8], 4, 4), { kind: "face", face });
  expect(startExtrude(profile, [sketch], evaluation)).toMatchObject({ distance, operation: "cut" });
  // With no step to tell what the sketch was drawn on, the wall has to be found from the
  // evaluation alone.
  const ofPattern = startExtrude(profile, [], evaluation);
  expect(ofPattern, "a copy of a sketch, which is no step").toMatchObject({ distance, operation: "cut" });
});
