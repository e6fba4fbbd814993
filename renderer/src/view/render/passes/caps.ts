import type { CappedBody, RenderFrame, SectionCaps } from "../frame.ts";
import { OPAQUE, OVER_EVERYTHING } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";

import { twoTriangles } from "./images.ts";

/**
 * Closes the bodies that the section plane opens, without knowing the cut: a line of sight that meets what is left of a
 * closed body an odd number of times has come in through the cut.
 */
export function drawCaps(graphics: Graphics, { pxScale = 1 }: RenderFrame, caps: SectionCaps): void {
  const { gl, programs } = graphics;
  const plane = twoTriangles(Float32Array.from(caps.plane.flat()));
  programs.solid.use();
  programs.solid.number("uPxScale", pxScale);
  gl.enable(gl.STENCIL_TEST);
  for (const body of caps.bodies) {
    countSurfaces(graphics, body);
    fillOddPixels(graphics, plane, body, caps.hatch);
  }
  gl.disable(gl.STENCIL_TEST);
}

function countSurfaces({ gl, programs: { solid }, states, vertices }: Graphics, body: CappedBody): void {
  states.use(OVER_EVERYTHING);
  gl.colorMask(false, false, false, false);
  gl.stencilFunc(gl.ALWAYS, 0, 1);
  gl.stencilOp(gl.KEEP, gl.KEEP, gl.INVERT);
  solid.flag("uClipEnabled", true);
  vertices.drawShape(body);
  gl.colorMask(true, true, true, true);
}

function fillOddPixels(
  { gl, programs: { solid }, states, vertices }: Graphics,
  plane: Float32Array,
  { color: [red, green, blue] }: CappedBody,
  hatch: boolean,
): void {
  states.use(OPAQUE);
  gl.stencilFunc(gl.EQUAL, 1, 1);
  // Drawn or hidden, each pixel is counted from zero for the next body.
  gl.stencilOp(gl.KEEP, gl.ZERO, gl.ZERO);
  solid.flag("uClipEnabled", false);
  solid.flag("uHatch", hatch);
  solid.colour("uColor", [red, green, blue, 1]);
  vertices.drawShape({ positions: plane });
}
