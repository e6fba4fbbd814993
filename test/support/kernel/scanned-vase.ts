/*
 * Bends a cylinder mesh into a ribbed vase, packs its vertices and triangles as base64, and has
 * the mesh-solid evaluator make a body of it in an empty model.
 */
import loadManifold from "manifold-3d";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { encodeMeshSolidPayload } from "#foundation/formats/mesh-solid/payload.ts";
import { evaluateMeshSolid } from "#kernel/exchange/mesh-solid/evaluate-mesh-solid.ts";

import { emptyModel } from "./kernel-context.ts";

const manifold = await loadManifold();
manifold.setup();

/** A vase as a scanner sees it: with a waist, ribs, and a flat bottom. */
export async function scannedVase() {
  // A plain cylinder has vertices only at its two ends; refining adds those between, which the
  // warp needs to shape the wall.
  const solid = manifold.Manifold.cylinder(40, 14, 14, 24)
    .refineToLength(7)
    .warp((point) => {
      const [x, y, z] = point;
      // The factor stays within 0.7 and 1.3, so the radius of 14 ends up between 9.8 and 18.2. As
      // z is untouched, the bottom stays flat.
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
  return { state, context, warnings, body };
}
