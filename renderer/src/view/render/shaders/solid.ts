import type { ShaderSource } from "../graphics/shader-program.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";
import { MODEL_VERTEX } from "./model.ts";

/** One colour, hatched at 45° when asked; also draws depth alone. */
export const SOLID: ShaderSource = {
  vertex: `${HEADER}${MODEL_VERTEX}${CLIP_VERTEX}
void main() {
  vec4 world = aModel * vec4(aPosition, 1.0);
  passClipDistance(world.xyz);
  gl_Position = uViewProj * world;
}`,
  fragment: `${HEADER}
uniform vec4 uColor;
uniform bool uHatch;
uniform float uPxScale;
out vec4 outColor;
${CLIP_FRAGMENT}

const float SPACING_PX = 8.0;
const float HALF_WIDTH_PX = 0.35;

float hatchShade() {
  float position = (gl_FragCoord.x + gl_FragCoord.y) / (SPACING_PX * uPxScale);
  float distancePx = abs(fract(position) - 0.5) * SPACING_PX * uPxScale * 0.7071;
  float halfWidth = HALF_WIDTH_PX * uPxScale;
  return mix(0.84, 1.0, smoothstep(halfWidth, halfWidth + 1.0, distancePx));
}

void main() {
  discardClipped();
  outColor = vec4(uColor.rgb * (uHatch ? hatchShade() : 1.0), uColor.a);
}`,
};
