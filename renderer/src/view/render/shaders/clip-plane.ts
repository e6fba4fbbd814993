/*
 * Cuts drawn surfaces at a plane: the vertex part passes on a signed distance, and the fragment
 * part discards where it is above 0. For z = 6, normal (0, 0, 1) and offset 5 it is 1.
 */
import type { ClipPlane } from "../frame.ts";
import type { ShaderProgram } from "../graphics/shader-program.ts";

/** For vertex shaders: `passClipDistance` takes the point in the world. */
export const CLIP_VERTEX = `
uniform vec3 uClipNormal;
uniform float uClipOffset;
uniform bool uClipEnabled;
out float vClip;
void passClipDistance(vec3 point) {
  vClip = uClipEnabled ? dot(point, uClipNormal) - uClipOffset : -1.0;
}`;

/** For fragment shaders. */
export const CLIP_FRAGMENT = `
in float vClip;
void discardClipped() {
  if (vClip > 0.0) discard;
}`;

export function setClipUniforms(program: ShaderProgram, { enabled, normal, offset }: ClipPlane): void {
  // When off, the distance is −1 everywhere, whatever the normal and offset.
  program.flag("uClipEnabled", enabled);
  program.triple("uClipNormal", normal);
  program.number("uClipOffset", offset);
}
