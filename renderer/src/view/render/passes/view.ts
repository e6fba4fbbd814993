import { vecCross, vecNormalize } from "#foundation/basics/math/vec3.ts";

import type { RenderFrame } from "../frame.ts";
import type { Graphics } from "../graphics/graphics.ts";
import type { RenderTarget } from "../graphics/render-target.ts";
import { setClipUniforms } from "../shaders/clip-plane.ts";

/** Tells the programs what all draws of a frame have in common; each draw says itself whether the section cuts it. */
export function setView({ programs }: Graphics, frame: RenderFrame, target: RenderTarget): void {
  const { lit, solid, flat, image, line, silhouette } = programs;
  for (const program of [lit, solid, flat, image, line, silhouette]) {
    program.use();
    program.matrix("uViewProj", frame.viewProj);
    setClipUniforms(program, frame.clip);
  }
  for (const program of [flat, line, silhouette]) {
    program.use();
    program.pair("uViewportPx", target.width, target.height);
  }
  silhouette.triple("uEye", frame.cameraPosition);
  silhouette.flag("uOrtho", frame.depth?.orthographic ?? false);
  const { lighting } = frame;
  silhouette.triple("uViewDir", lighting ? vecCross(lighting.right, lighting.up) : vecNormalize(frame.cameraPosition));
}

/** Whether the section plane cuts a batch. */
export const isClipped = (frame: RenderFrame, { noClip = false }: { readonly noClip?: boolean | undefined }): boolean =>
  frame.clip.enabled && !noClip;
