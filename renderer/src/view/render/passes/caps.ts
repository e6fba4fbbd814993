import type { MeshBatch, RenderFrame, SectionCaps } from "../frame.ts";
import { OPAQUE, OVER_EVERYTHING, type DrawState } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";

import { twoTriangles } from "./images.ts";

/** As far back as surfaces are: lines around the cut would otherwise sink into it where it is seen at a slant. */
const CUT: DrawState = { ...OPAQUE, shift: "away" };

/**
 * Closes the bodies that the section plane opens, without knowing the cut: a line of sight that meets what is left of a
 * closed body an odd number of times has come in through the cut.
 */
export function drawCaps(graphics: Graphics, { pxScale = 1 }: RenderFrame, caps: SectionCaps): void {
  const { programs, states, vertices } = graphics;
  const { solid } = programs;
  const plane = planeTriangles(caps.plane);
  solid.use();
  solid.number("uPxScale", pxScale);
  for (const body of caps.bodies) {
    const [red, green, blue] = body.color;
    drawWhereOpened(graphics, body, () => {
      states.use(CUT);
      solid.flag("uClipEnabled", false);
      solid.flag("uHatch", caps.hatch);
      solid.colour("uColor", [red, green, blue, 1]);
      vertices.drawShape({ positions: plane });
    });
  }
}

export const planeTriangles = (plane: SectionCaps["plane"]): Float32Array =>
  twoTriangles(Float32Array.from(plane.flat()));

/** Only those pixels are drawn in which the section plane opens the body; "solid" must be in use and know the plane. */
export function drawWhereOpened(graphics: Graphics, body: MeshBatch, draw: () => void): void {
  const { gl } = graphics;
  gl.enable(gl.STENCIL_TEST);
  countSurfaces(graphics, body);
  gl.stencilFunc(gl.EQUAL, 1, 1);
  // Drawn or hidden, each pixel is counted from zero for the next body.
  gl.stencilOp(gl.KEEP, gl.ZERO, gl.ZERO);
  draw();
  gl.disable(gl.STENCIL_TEST);
}

function countSurfaces({ gl, programs: { solid }, states, vertices }: Graphics, body: MeshBatch): void {
  states.use(OVER_EVERYTHING);
  gl.colorMask(false, false, false, false);
  gl.stencilFunc(gl.ALWAYS, 0, 1);
  gl.stencilOp(gl.KEEP, gl.KEEP, gl.INVERT);
  solid.flag("uClipEnabled", true);
  vertices.drawShape(body);
  gl.colorMask(true, true, true, true);
}
