import type { ShaderSource } from "../graphics/shader-program.ts";

import { CLIP_FRAGMENT } from "./clip-plane.ts";
import { HEADER } from "./header.ts";
import { PICK_CODE } from "./pick-code.ts";
import { PICK_LINE_VERTEX } from "./wide-line.ts";

/** A pick id for each segment, over the whole width of the line. */
export const PICK_LINE: ShaderSource = {
  vertex: PICK_LINE_VERTEX,
  fragment: `${HEADER}
in vec3 vLine;
flat in uint vId;
uniform float uWidthPx;
${CLIP_FRAGMENT}
${PICK_CODE}
void main() {
  discardClipped();
  if (abs(vLine.x / vLine.z) > 0.5 * uWidthPx) discard;
  writePick(vId);
}`,
};
