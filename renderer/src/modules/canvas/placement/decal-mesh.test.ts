/*
 * Lays a decal on every face of a set of solids and measures, triangle by triangle, whether the
 * picture keeps its size and isn't mirrored. A kernel session builds the solids once, before the
 * test, into the shared `model`; `decal` reads it, so it can be called only after that. Positions
 * and picture coordinates from the decal mesh are then turned back into lengths on the surface and
 * compared with the decal's own width and height.
 */
import { beforeAll, expect, it } from "vitest";

import { vecAt, vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps } from "#test/support/kernel/shape-steps.ts";
import { circles, extrudeStep, faceRef, polygon, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { decalMesh, decalPositions } from "./decal-mesh.ts";

let model: EvaluationResult;

beforeAll(async () => {
  const session = await openKernelSession();
  const steps = shapeSteps({
    box: ({ box }) => box([40, 30, 20]),
    slanted: (solids) =>
      solids.prism(
        [
          [0, 0],
          [40, 10],
          [5, 35],
        ],
        20,
      ),
    rod: ({ cylinder }) => cylinder(10, 40, [5, 5, 0]),
    lyingRod: ({ cylinder }) => cylinder(10, 40, [0, 0, 0], [0, 1, 0]),
    tube: ({ cut, cylinder }) => cut(cylinder(20, 40), cylinder(12, 60, [0, 0, -10])),
    // Half a ring has its centroid off the axis, so its round faces take the other way through
    // `rolledFrame` than those of the whole tube.
    halfTube: ({ cut, cylinder, box }) =>
      cut(cylinder(20, 40), cylinder(12, 60, [0, 0, -10]), box([50, 100, 100], [0, -50, -10])),
  });
  const circle = sketchStep("circle", circles([60, 0, 20]));
  const cones = [20, 50].map((taper) => extrudeStep(`cone${taper}`, "circle", { taper }));
  const square = sketchStep("square", polygon([100, 0], [140, 10], [130, 50], [90, 40]));
  // Tapers of both signs lean the sides both ways, so that some look partly up and others partly
  // down.
  const slopes = [-30, 30, 60].map((taper) => extrudeStep(`slopes${taper}`, "square", { taper }));
  model = await session.evaluate([...steps, circle, ...cones, square, ...slopes], {});
});

const decal = (bodyId: string, key: string, fields: Partial<DecalFeature> = {}): DecalFeature => {
  const face = faceRef(model, bodyId, key);
  // Everything that isn't a plane is rolled, so the solids above may have no curved faces but
  // cylinders and cones.
  const isFlat = face.signature.surface === "plane";
  return {
    id: "decal",
    name: "Decal 1",
    kind: "decal",
    suppressed: false,
    imageId: "logo",
    fileName: "logo.png",
    pixelWidth: 200,
    pixelHeight: 100,
    face,
    // A ring has its middle in its hole.
    width: isFlat ? 60 : 12,
    rotation: 0,
    opacity: 1,
    offset: [0, 0],
    projection: isFlat ? "planar" : "cylindrical",
    wrap: false,
    ...fields,
  };
};

/** For each triangle, how long the surface runs from the picture's left to its right and from its foot to its top; negative for a mirrored picture. */
function sizesOn(positions: Float32Array, uvs: Float32Array): readonly (readonly number[])[] {
  return Array.from({ length: positions.length / 9 }, (_, triangle) => {
    const [a, b, c] = [0, 1, 2].map((corner) => vecAt(positions, 3 * triangle + corner));
    if (!a || !b || !c) throw new Error("No corner");
    const [u0 = 0, v0 = 0, u1 = 0, v1 = 0, u2 = 0, v2 = 0] = uvs.subarray(6 * triangle, 6 * triangle + 6);
    const [du1, dv1, du2, dv2] = [u1 - u0, v1 - v0, u2 - u0, v2 - v0];
    const [p, q] = [vecSub(b, a), vecSub(c, a)];
    // Solves the two edges for the surface vector of one whole picture width or height. With p =
    // [60, 0, 0] over (1, 0) and q = [0, 30, 0] over (0, −1), `right` is p and `up` is q, as v
    // grows downwards.
    const along = (s: number, t: number): Vec3 =>
      vecScale(vecSub(vecScale(p, s), vecScale(q, t)), 1 / (du1 * dv2 - du2 * dv1));
    const [right, up] = [along(dv2, dv1), along(du2, du1)];
    // The triangle's winding tells its outer side; a mirrored picture has `right` × `up` pointing
    // the other way.
    const side = Math.sign(vecDot(vecCross(right, up), vecCross(p, q)));
    return [side * vecLength(right), vecLength(up)];
  });
}

it("shows the picture upright, unmirrored and in its size on every face", () => {
  const faces = model.bodies.flatMap((body) => body.faces.map(({ key }) => ({ body, key })));
  // Without this, a model with no faces would pass.
  expect(faces.length).toBeGreaterThan(25);
  const wrong = faces.flatMap(({ body, key }) => {
    const step = decal(body.id, key);
    const mesh = decalMesh(step, model);
    if (!mesh) return [`${key}: nothing`];
    // On a cone the picture is as wide as its angle says.
    const tolerance = step.face.signature.surface === "cone" ? 0.8 : 0.03;
    // 200 by 100 pixels make the height half the width, so both ratios should be 1. A mirrored
    // picture gives about −1, and the negated comparison catches NaN too.
    return sizesOn(decalPositions(mesh, body.mesh.positions), mesh.uvs)
      .map(([width = 0, height = 0]) => [width / step.width, height / (step.width / 2)])
      .filter((ratios) => ratios.some((ratio) => !(Math.abs(ratio - 1) < tolerance)))
      .map((ratios) => `${key}: ${ratios.join()}`);
  });
  expect(wrong).toEqual([]);
});
