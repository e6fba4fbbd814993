/*
 * Runs whole solids through tessellateFaces and mergeFaceMeshes and judges the merged mesh, since
 * the faults in question show up between triangles and not in single numbers. The first solid is a
 * hollowed loft, checked for closedness and volume; the second is a plate with a filleted hole,
 * checked for fins.
 */
import { expect, it } from "vitest";

import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { thickSolidWithHistory } from "#kernel/operations/thick-solid.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";
import { GrowingModel, stepOf } from "#test/support/kernel/growing-model.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { circles, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { mergeFaceMeshes } from "./merge-face-meshes.ts";
import { tessellateFaces } from "./tessellate-faces.ts";
import { withoutFins } from "./without-fins.ts";

it("keeps to the inner wall of a lofted vase with a rounded foot", () => {
  const profiles = ["foot", "belly", "neck"].map((featureId) => ({ kind: "sketch", featureId }));
  const model = new GrowingModel(
    sketchStep("foot", circles([0, 0, 20])),
    sketchStep("belly", circles([0, 0, 30]), onXY(30)),
    sketchStep("neck", circles([0, 0, 10]), onXY(60)),
    stepOf("loft", "vase", { profiles, ruled: false, operation: "new" }),
  );
  model.add(model.filletAt("vase", [-20, 0, 0], 2.8));
  const { oc, topologyOf, describeShape, triangulate, volumeOf } = model.context;
  const { shape, faces } = model.body("vase");
  // Only a flat face that looks straight up passes, which is the top of the neck; the foot looks
  // down.
  const open = topologyOf(shape).faces.filter((_, index) => faces[index]?.normal?.[2] === 1);
  const hollow = thickSolidWithHistory(oc, shape, open, -2.3, true).shape;

  const tolerance = { linear: 0.0625, angular: 0.15 };
  const { meshes } = tessellateFaces(oc, triangulate, topologyOf(hollow), describeShape(hollow), [], tolerance);
  const mesh = mergeFaceMeshes(meshes);
  expect(isClosedMesh(mesh)).toBe(true);
  // The volume of a mesh means something only once it is closed, so this comes second. A wall that
  // cuts corners would shift it.
  expect(Math.abs(signedVolume(mesh) / volumeOf(hollow) - 1)).toBeLessThan(0.01);
});

it("folds nothing where a rounded hole reaches the edge beside it", () => {
  const { oc, topologyOf, describeShape, triangulate } = emptyModel().context;
  // The hole reaches y = 8.8 + 0.85 = 9.65, which leaves 0.35 to the edge at 10, less than the
  // radius of 1.3 that follows.
  const plate = make.cut(make.box([20, 10, 9]), make.cylinder(0.85, 9, [10, 8.8, 0]));
  const rounded = blended("fillet", plate, 1.3, [9.15, 8.8, 9]);
  const tolerance = { linear: 0.02, angular: 0.15 };
  const { meshes } = tessellateFaces(oc, triangulate, topologyOf(rounded), describeShape(rounded), [], tolerance);
  const mesh = mergeFaceMeshes(meshes);
  // Identity is the point here: withoutFins has to hand back the very same mesh, having found
  // nothing to remove.
  expect(withoutFins(mesh)).toBe(mesh);
});
