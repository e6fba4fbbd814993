import type { ShaderSource } from "../graphics/shader-program.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";
import { MODEL_VERTEX } from "./model.ts";

/** The distance along the line of sight, in three digits of base 255. */
export const DISTANCE: ShaderSource = {
  vertex: `${HEADER}${MODEL_VERTEX}
out vec3 vWorld;
${CLIP_VERTEX}
void main() {
  vec4 world = aModel * vec4(aPosition, 1.0);
  passClipDistance(world.xyz);
  vWorld = world.xyz;
  gl_Position = uViewProj * world;
}`,
  fragment: `${HEADER}
in vec3 vWorld;
uniform vec3 uEye;
uniform vec3 uForward;
uniform float uScale;
out vec4 outDistance;
${CLIP_FRAGMENT}
void main() {
  discardClipped();
  float part = clamp(dot(vWorld - uEye, uForward) / uScale, 0.0, 0.99999);
  vec3 digits = fract(part * vec3(1.0, 255.0, 65025.0));
  outDistance = vec4(digits - vec3(digits.yz / 255.0, 0.0), 1.0);
}`,
};
