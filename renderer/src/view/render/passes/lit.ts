/*
 * Draws the lit batches of a frame with one program, whose values for the whole frame are set once
 * before the first batch. Batches that are solid or write depth come first, with both sides at
 * once; the others blend over them in two rounds. The depth image stays bound through all draws
 * and is released at the end.
 */
import { vecCross } from "#foundation/basics/math/vec3.ts";

import { DEFAULT_LIGHTING, DEFAULT_MATERIAL, type LitBatch, type RenderFrame, type Rgb } from "../frame.ts";
import type { Graphics } from "../graphics/graphics.ts";
import type { RenderTarget } from "../graphics/render-target.ts";
import { INPUT } from "../graphics/vertex-feed.ts";
import { SHADING, SIDES } from "../shaders/lit.ts";

const BLACK: Rgb = [0, 0, 0];
const DEFAULT_CURVATURE_RANGE = { min: 0.5, max: 200 };
const DEFAULT_ZEBRA_STRIPES = 14;

/** Draws the shaded surfaces; the depth image darkens their creases, when there is one. */
export function drawLitBatches(
  graphics: Graphics,
  frame: RenderFrame,
  target: RenderTarget,
  depthImage: WebGLTexture | null,
): void {
  setFrame(graphics, frame);
  setOcclusion(graphics, frame, target, depthImage);
  // These go first because see-through batches write no depth: anything solid drawn after them
  // would paint over them even from behind.
  for (const batch of frame.lit) if (!isSeenThrough(batch)) drawLit(graphics, batch, SIDES.both);
  // Far sides first: a body whose far side covers its near one looks turned inside out.
  const seenThrough = frame.lit.filter(isSeenThrough);
  // The inner sides of all batches come before the first outer side, not batch by batch.
  for (const batch of seenThrough) drawLit(graphics, batch, SIDES.inner);
  for (const batch of seenThrough) drawLit(graphics, batch, SIDES.outer);
  graphics.gl.bindTexture(graphics.gl.TEXTURE_2D, null);
}

/**
 * A batch that blends but writes depth counts as solid here and is drawn once, in the first round.
 */
const isSeenThrough = ({ alpha, depthWrite }: LitBatch): boolean => alpha < 1 && !depthWrite;

function setFrame({ programs: { lit } }: Graphics, frame: RenderFrame): void {
  const { lighting = DEFAULT_LIGHTING, curvatureRange = DEFAULT_CURVATURE_RANGE } = frame;
  // Has to be in use before any value is set; `setOcclusion` and `drawLit` rely on it too.
  lit.use();
  lit.triple("uEye", frame.cameraPosition);
  lit.flag("uOrtho", frame.depth?.orthographic ?? false);
  // With right (1, 0, 0) and up (0, 1, 0) this is (0, 0, 1).
  lit.triple("uViewDir", vecCross(lighting.right, lighting.up));
  lit.triple("uUp", lighting.up);
  lit.triple("uKeyDir", lighting.keyDir);
  lit.triple("uFillDir", lighting.fillDir);
  lit.triple("uSky", lighting.sky);
  lit.triple("uGround", lighting.ground);
  lit.number("uKeyStrength", lighting.keyStrength ?? 1);
  lit.number("uZebra", frame.zebraStripes ?? DEFAULT_ZEBRA_STRIPES);
  // Both ends must be above zero for the logarithm; the default 0.5 to 200 becomes about -0.3 to
  // 2.3.
  lit.pair("uCurvRange", Math.log10(curvatureRange.min), Math.log10(curvatureRange.max));
}

function setOcclusion(
  { gl, programs: { lit } }: Graphics,
  { ao, depth, pxScale = 1 }: RenderFrame,
  target: RenderTarget,
  depthImage: WebGLTexture | null,
): void {
  // Set before the early return, or the program would keep the answer of the frame before.
  lit.flag("uAo", depthImage !== null);
  if (!depthImage || !ao || !depth) return;
  gl.bindTexture(gl.TEXTURE_2D, depthImage);
  lit.pair("uViewportPx", target.width, target.height);
  lit.number("uAoRadiusPx", ao.radiusPx * pxScale);
  lit.number("uAoStrength", ao.strength);
  lit.number("uNear", depth.near);
  lit.number("uFar", depth.far);
  // At a scale of 2 the radius spans twice the pixels and each pixel half the world, so the
  // creases keep their size in the world.
  lit.number("uWorldPerPxAt1", depth.worldPerPxAt1 / pxScale);
}

function drawLit({ programs: { lit }, states, vertices }: Graphics, batch: LitBatch, sides: number): void {
  states.use({
    depth: batch.depthTest ? "test" : "off",
    writeDepth: batch.depthWrite,
    blend: batch.alpha < 1,
    shift: batch.polygonOffset ? "away" : "none",
  });
  const { material = DEFAULT_MATERIAL } = batch;
  lit.triple("uColor", batch.color);
  lit.number("uAlpha", batch.alpha);
  lit.triple("uEmissive", batch.emissive ?? BLACK);
  lit.integer("uShading", SHADING[batch.shading]);
  lit.integer("uSides", sides);
  lit.number("uRoughness", material.roughness);
  lit.number("uSpecular", material.specular);
  lit.number("uMetalness", material.metalness);
  lit.number("uClearcoat", material.clearcoat);
  lit.number("uWrap", material.wrap);

  vertices.input(INPUT.position, 3, batch.positions);
  vertices.input(INPUT.normal, 3, batch.normals);
  // Only this shading gets the input, and only if the batch brings the values.
  if (batch.shading === "curvature" && batch.curvature) vertices.input(INPUT.curvature, 1, batch.curvature);
  vertices.place(batch);
  vertices.drawTriangles(batch);
}
