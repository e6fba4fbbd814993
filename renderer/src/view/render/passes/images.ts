import type { ImageBatch, RenderFrame } from "../frame.ts";
import type { DrawState } from "../graphics/draw-state.ts";
import { ON_SURFACES, OVER_EVERYTHING } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { isClipped } from "./view.ts";

/** A picture wins over the surface that it lies on. */
const LIFTED: DrawState = { ...ON_SURFACES, shift: "towards" };

/** The picture's first row is its top. */
const CORNER_UVS = new Float32Array([0, 1, 1, 1, 1, 0, 0, 1, 1, 0, 0, 0]);

export function drawImage(
  { programs: { image }, states, vertices, images }: Graphics,
  frame: RenderFrame,
  batch: ImageBatch,
): void {
  const { positions, uvs } = batch.mesh ?? { positions: twoTriangles(batch.corners), uvs: CORNER_UVS };
  states.use(batch.depthTest ? LIFTED : OVER_EVERYTHING);
  image.use();
  image.flag("uClipEnabled", isClipped(frame, batch));
  image.number("uOpacity", batch.opacity);
  image.flag("uDecal", batch.mesh !== undefined);
  images.bind(batch.source);
  vertices.input(INPUT.position, 3, positions);
  vertices.input(INPUT.uv, 2, uvs);
  vertices.drawVertices(positions.length / 3);
}

/** Cuts a rectangle, given by its four corners in order, along its diagonal. */
export function twoTriangles(corners: Float32Array): Float32Array {
  const triangles = new Float32Array(18);
  triangles.set(corners.subarray(0, 9));
  triangles.set(corners.subarray(0, 3), 9);
  triangles.set(corners.subarray(6, 12), 12);
  return triangles;
}
