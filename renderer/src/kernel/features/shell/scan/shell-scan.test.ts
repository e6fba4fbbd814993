import loadManifold from "manifold-3d";
import { expect, it } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { encodeMeshSolidPayload } from "#foundation/formats/mesh-solid/payload.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateMeshSolid } from "../../../exchange/mesh-solid/evaluate-mesh-solid.ts";
import { pointToShapeDistance } from "../../../library/shape-distance.ts";
import { compoundOf } from "../../../library/shapes.ts";
import { evaluateShell } from "../evaluate-shell.ts";

const manifold = await loadManifold();
manifold.setup();

/** A vase as a scanner sees it: with a waist, ribs, and a flat bottom. */
async function scannedVase() {
  const solid = manifold.Manifold.cylinder(40, 14, 14, 24)
    .refineToLength(7)
    .warp((point) => {
      const [x, y, z] = point;
      const width = 1 + 0.25 * Math.sin(z / 6) + 0.05 * Math.sin(6 * Math.atan2(y, x));
      [point[0], point[1]] = [x * width, y * width];
    });
  const { vertProperties, triVerts } = solid.getMesh();
  const data = bytesToBase64(encodeMeshSolidPayload({ positions: vertProperties, indices: triVerts }));
  const { state, context, warnings } = emptyModel();
  const step = {
    id: "m",
    name: "Vase",
    kind: "meshSolid",
    suppressed: false,
    fileName: "",
    triangles: 0,
    data,
  } as const;
  await evaluateMeshSolid(step, state, context);
  const body = state.bodies.get("body:m");
  if (!body) throw new Error("no body");
  const { shape, faces } = body;
  const shell = (open: number, fields: Partial<ShellFeature> = {}) => {
    const record = faces[open];
    if (!record) throw new Error("no face");
    const face = { bodyId: body.id, key: record.key, signature: { ...record, adjacentFaces: 0 } };
    const walls = { id: "s", name: "Shell", kind: "shell", suppressed: false, thickness: 1.5 } as const;
    return Promise.resolve(evaluateShell({ ...walls, bodyId: body.id, faces: [face], ...fields }, state, context));
  };
  return { body, context, warnings, shape, faces, shell, bottom: faces.findIndex(({ normal }) => normal?.[2] === -1) };
}

it("hollows a scan through its flat bottom, with walls nowhere thinner than asked", async () => {
  const { body, context, warnings, shape, faces, shell, bottom } = await scannedVase();
  await shell(bottom);
  expect([context.isSolidValid(body.shape), warnings]).toEqual([true, []]);
  expect(body.faces.map(({ key }) => key)).toEqual(expect.arrayContaining(faces.map(({ key }) => key)));

  const walled = compoundOf(
    context.oc,
    context.facesOf(shape).filter((_, face) => face !== bottom),
  );
  const inner = body.faces.filter(({ key }) => key.startsWith("s:inner"));
  const thicknesses = inner.map(({ centroid }) => pointToShapeDistance(context.oc, centroid, walled));
  expect(Math.min(...thicknesses)).toBeGreaterThan(1.45);
  expect(Math.max(...thicknesses)).toBeLessThan(2.2);
  expect(context.volumeOf(body.shape)).toBeLessThan(0.5 * context.volumeOf(shape));
});

it("says when the opened face is too small for an opening, and refuses walls outside at once", async () => {
  const { warnings, faces, shell, bottom } = await scannedVase();
  await expect(shell(bottom, { direction: "outside" })).rejects.toThrow("can only grow inwards");
  await shell(faces.findIndex(({ centroid }) => Math.abs(centroid[2] - 20) < 3));
  expect(warnings).toEqual([expect.stringContaining("The hollow has no opening")]);
});
