import type { ShaderSource } from "../graphics/shader-program.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { CLIP_FRAGMENT, CLIP_VERTEX } from "./clip-plane.ts";
import { HEADER } from "./header.ts";
import { MODEL_VERTEX } from "./model.ts";
import { PICK_CODE } from "./pick-code.ts";

/** A pick id for each face: "flat" takes the number of a triangle's last vertex as it is. */
export const PICK_MESH: ShaderSource = {
  vertex: `${HEADER}${MODEL_VERTEX}
layout(location = ${INPUT.local}) in float aLocal;
uniform uint uBase;
flat out uint vId;
${CLIP_VERTEX}
void main() {
  vec4 world = aModel * vec4(aPosition, 1.0);
  passClipDistance(world.xyz);
  vId = uBase + uint(aLocal + 0.5);
  gl_Position = uViewProj * world;
}`,
  fragment: `${HEADER}
flat in uint vId;
${CLIP_FRAGMENT}
${PICK_CODE}
void main() {
  discardClipped();
  writePick(vId);
}`,
};
