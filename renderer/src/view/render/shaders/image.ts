/*
 * Draws a picture on geometry given in world coordinates, cut by the section plane and faded by an
 * opacity that multiplies its own alpha.
 */
import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";

/**
 * The texture is read before any discard, since choosing its level of detail relies on slopes
 * between neighbouring pixels.
 */
export const IMAGE: ShaderSource = {
  vertex: `${HEADER}
layout(location = ${INPUT.position}) in vec3 aPosition;
layout(location = ${INPUT.uv}) in vec2 aUv;
uniform mat4 uViewProj;
out vec2 vUv;
${CLIP_VERTEX}
void main() {
  passClipDistance(aPosition);
  vUv = aUv;
  gl_Position = uViewProj * vec4(aPosition, 1.0);
}`,
  fragment: `${HEADER}
in vec2 vUv;
uniform sampler2D uImage;
uniform float uOpacity;
uniform bool uDecal;
out vec4 outColor;
${CLIP_FRAGMENT}
void main() {
  vec4 colour = texture(uImage, vUv);
  discardClipped();
  // Beside the picture its last pixels would be drawn out over the whole surface.
  if (uDecal && vUv != clamp(vUv, 0.0, 1.0)) discard;
  outColor = vec4(colour.rgb, colour.a * uOpacity);
}`,
};
