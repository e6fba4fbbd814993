import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";
import { HEADER } from "./header.ts";

/** The ground under the bodies, darker the lower their underside hangs over it. */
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
uniform sampler2D uShadowTex;
/** The height that the shadow map spans, and the one over which the shadow fades. */
uniform float uRange;
uniform float uFade;
uniform vec2 uBlur;
uniform float uStrength;
uniform float uPool;
out vec4 outColor;

const int DIRECTIONS = 12;
const float TOTAL_WEIGHT = 2.0 + float(DIRECTIONS) * (1.0 + 0.8 + 0.55);

float contact(vec2 place) {
  float depth = texture(uShadowTex, place).r;
  if (depth >= 0.9999) return 0.0;
  float height = max((depth - 0.01) * uRange, 0.0);
  return exp(-height / uFade);
}

void main() {
  float shadow = 2.0 * contact(vUv);
  for (int i = 0; i < DIRECTIONS; i += 1) {
    float angle = float(i) * 0.5235988 + 0.26;
    vec2 reach = vec2(cos(angle), sin(angle)) * uBlur;
    shadow += contact(vUv + reach * 0.15) + 0.8 * contact(vUv + reach * 0.45) + 0.55 * contact(vUv + reach);
  }
  shadow /= TOTAL_WEIGHT;
  vec2 toBorder = min(vUv, 1.0 - vUv);
  float shade = shadow * uStrength * smoothstep(0.0, 0.08, min(toBorder.x, toBorder.y));
  float pool = uPool * (1.0 - smoothstep(0.15, 0.5, distance(vUv, vec2(0.5)))) * (1.0 - shadow);
  float alpha = shade + pool;
  outColor = vec4(vec3(alpha > 0.0 ? pool / alpha : 0.0), alpha);
}`,
};
