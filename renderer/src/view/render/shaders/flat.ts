import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";

/** A colour for each vertex. */
export const FLAT: ShaderSource = {
  vertex: `${HEADER}
layout(location = ${INPUT.position}) in vec3 aPosition;
layout(location = ${INPUT.color}) in vec4 aColor;
uniform mat4 uViewProj;
uniform vec2 uViewportPx;
uniform vec2 uDepthSlope;
/** Surfaces are moved back by the depth of one pixel, and a line has one depth over its whole width. */
const float GIVE_WAY_PX = 2.0;
out vec4 vColor;
${CLIP_VERTEX}
void main() {
  passClipDistance(aPosition);
  vColor = aColor;
  gl_Position = uViewProj * vec4(aPosition, 1.0);
  gl_Position.z += GIVE_WAY_PX * length(2.0 * uDepthSlope / uViewportPx) * gl_Position.w;
}`,
  fragment: `${HEADER}
in vec4 vColor;
out vec4 outColor;
${CLIP_FRAGMENT}
void main() {
  discardClipped();
  outColor = vColor;
}`,
};
