import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";
import { PICK_CODE } from "./pick-code.ts";

/** One pick id for everything drawn. */
export const PICK_PLAIN: ShaderSource = {
  vertex: `${HEADER}
layout(location = ${INPUT.position}) in vec3 aPosition;
uniform mat4 uViewProj;
${CLIP_VERTEX}
void main() {
  passClipDistance(aPosition);
  gl_Position = uViewProj * vec4(aPosition, 1.0);
}`,
  fragment: `${HEADER}
uniform uint uId;
${CLIP_FRAGMENT}
${PICK_CODE}
void main() {
  discardClipped();
  writePick(uId);
}`,
};
