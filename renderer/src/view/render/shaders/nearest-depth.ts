import type { ShaderSource } from "../graphics/shader-program.ts";

import { HEADER } from "./header.ts";
import { WHOLE_TARGET } from "./whole-target.ts";

/** Pixels on an edge of the largest block. */
export const MAX_DEPTH_BLOCK = 32;

/** Shrinks the depths of the id pass: each block keeps its nearest one, in the same code. */
export const NEAREST_DEPTH: ShaderSource = {
  vertex: `${HEADER}${WHOLE_TARGET}`,
  fragment: `${HEADER}
uniform sampler2D uDepth;
uniform int uBlock;
out vec4 outDepth;

void main() {
  ivec2 first = ivec2(gl_FragCoord.xy) * uBlock;
  ivec2 end = min(first + uBlock, textureSize(uDepth, 0));
  vec4 nearest = vec4(0.0);
  float nearestDepth = 16777216.0;
  for (int y = first.y; y < end.y; y += 1) {
    for (int x = first.x; x < end.x; x += 1) {
      vec4 code = texelFetch(uDepth, ivec2(x, y), 0);
      float depth = dot(floor(code.rgb * 255.0 + 0.5), vec3(1.0, 256.0, 65536.0));
      if (code.a > 0.5 && depth < nearestDepth) {
        nearest = code;
        nearestDepth = depth;
      }
    }
  }
  outDepth = nearest;
}`,
};
