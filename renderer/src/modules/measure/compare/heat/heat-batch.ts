/*
 * Turns an indexed mesh with one deviation per vertex into separate, coloured triangles ready for
 * drawing. Positions are copied out for every corner first, because the shade of a triangle is
 * then worked out from its three copied corners. Each corner takes the colour of its own vertex,
 * darkened by that shared shade, so facets look flat while colours still blend across them.
 */
import { vecNormalize } from "#foundation/basics/math/vec3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { FlatBatch } from "#view/render/frame.ts";

import { deviationColour } from "./deviation-colour.ts";

/** Fixed in the world, so that the batch outlasts every turn of the camera. */
const LIGHT = vecNormalize([0.35, 0.45, 0.82]);

export function deviationHeatBatch(
  mesh: IndexedMesh,
  deviations: Float32Array,
  tolerance: number,
  range: number,
): FlatBatch {
  // Leaves out a last, unfinished triangle: 8 indices give 6 corners.
  const corners = mesh.indices.length - (mesh.indices.length % 3);
  const positions = new Float32Array(3 * corners);
  const colors = new Float32Array(4 * corners);
  for (let corner = 0; corner < corners; corner++) {
    const from = 3 * (mesh.indices[corner] ?? 0);
    for (let axis = 0; axis < 3; axis++) positions[3 * corner + axis] = mesh.positions[from + axis] ?? 0;
  }
  for (let first = 0; first < corners; first += 3) {
    const shade = shadeOf(positions, 3 * first);
    for (let corner = first; corner < first + 3; corner++) {
      const colour = deviationColour(deviations[mesh.indices[corner] ?? 0] ?? 0, tolerance, range);
      colors[4 * corner] = shade * colour[0];
      colors[4 * corner + 1] = shade * colour[1];
      colors[4 * corner + 2] = shade * colour[2];
      colors[4 * corner + 3] = 1;
    }
  }
  return { positions, colors, mode: "triangles", depthTest: true };
}

/** In plain numbers: the window waits for this, for a hundred thousand triangles and more. */
function shadeOf(positions: Float32Array, at: number): number {
  // Two edges from the first corner; their cross product is the facet's normal, not yet of length
  // one.
  const ux = (positions[at + 3] ?? 0) - (positions[at] ?? 0);
  const uy = (positions[at + 4] ?? 0) - (positions[at + 1] ?? 0);
  const uz = (positions[at + 5] ?? 0) - (positions[at + 2] ?? 0);
  const vx = (positions[at + 6] ?? 0) - (positions[at] ?? 0);
  const vy = (positions[at + 7] ?? 0) - (positions[at + 1] ?? 0);
  const vz = (positions[at + 8] ?? 0) - (positions[at + 2] ?? 0);
  const x = uy * vz - uz * vy;
  const y = uz * vx - ux * vz;
  const z = ux * vy - uy * vx;
  // The absolute value makes the winding irrelevant and keeps the shade between 0.6 and 1. A
  // triangle without area has a zero normal, where dividing by 1 instead gives 0.6 rather than
  // NaN.
  return 0.6 + (0.4 * Math.abs(x * LIGHT[0] + y * LIGHT[1] + z * LIGHT[2])) / (Math.sqrt(x * x + y * y + z * z) || 1);
}
