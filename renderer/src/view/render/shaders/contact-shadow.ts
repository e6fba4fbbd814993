import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { HEADER } from "./header.ts";
import { WHOLE_TARGET } from "./whole-target.ts";

/** For each pixel of the shadow there are as many heights along both sides. */
export const HEIGHTS_PER_PIXEL = 4;

/** How dark the ground is right under the bodies, from how high they hang over it. */
export const CONTACT: ShaderSource = {
  vertex: `${HEADER}${WHOLE_TARGET}`,
  fragment: `${HEADER}
uniform sampler2D uHeights;
/** The height that the depths span, and the one over which the shadow fades. */
uniform float uRange;
uniform float uFade;
out vec4 outShade;

const int SIDE = ${HEIGHTS_PER_PIXEL};

void main() {
  float sum = 0.0;
  for (int i = 0; i < SIDE * SIDE; i += 1) {
    float depth = texelFetch(uHeights, SIDE * ivec2(gl_FragCoord.xy) + ivec2(i % SIDE, i / SIDE), 0).r;
    if (depth < 0.9999) sum += exp(-max((depth - 0.01) * uRange, 0.0) / uFade);
  }
  outShade = vec4(sum / float(SIDE * SIDE));
}`,
};

/** Blurs the contacts by their surroundings. */
export const CONTACT_BLUR: ShaderSource = {
  vertex: `${HEADER}${WHOLE_TARGET}`,
  fragment: `${HEADER}
uniform sampler2D uContacts;
uniform vec2 uBlur;
uniform float uSize;
out vec4 outShade;

const int TAPS = 64;
const float GOLDEN_ANGLE = 2.3999632;

void main() {
  float sum = 0.0;
  for (int i = 0; i < TAPS; i += 1) {
    // Nearer surroundings count more.
    float reach = 1.2 * pow((float(i) + 0.5) / float(TAPS), 1.6);
    float angle = float(i) * GOLDEN_ANGLE;
    sum += texture(uContacts, gl_FragCoord.xy / uSize + vec2(cos(angle), sin(angle)) * reach * uBlur).r;
  }
  outShade = vec4(sum / float(TAPS));
}`,
};

/** The ground with its shadow, and with a faint light where the shadow is weak. */
export const CONTACT_SHADOW: ShaderSource = {
  vertex: `${HEADER}
layout(location = ${INPUT.position}) in vec3 aPosition;
uniform mat4 uViewProj;
uniform vec2 uMin;
uniform vec2 uMax;
out vec2 vUv;
void main() {
  vUv = (aPosition.xy - uMin) / (uMax - uMin);
  gl_Position = uViewProj * vec4(aPosition, 1.0);
}`,
  fragment: `${HEADER}
in vec2 vUv;
uniform sampler2D uShade;
uniform float uStrength;
uniform float uPool;
out vec4 outColor;

void main() {
  float shadow = texture(uShade, vUv).r;
  vec2 toBorder = min(vUv, 1.0 - vUv);
  float shade = shadow * uStrength * smoothstep(0.0, 0.08, min(toBorder.x, toBorder.y));
  float pool = uPool * (1.0 - smoothstep(0.15, 0.5, distance(vUv, vec2(0.5)))) * (1.0 - shadow);
  float alpha = shade + pool;
  outColor = vec4(vec3(alpha > 0.0 ? pool / alpha : 0.0), alpha);
}`,
};
