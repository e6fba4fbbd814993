import { DEGREE } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { TextTool } from "../tools/text-tool.ts";

export interface TextAnchor {
  readonly pos: Vec2;
  /** Of a text that is in the sketch already. */
  readonly pointId?: string;
}

/** Nothing while the text still follows the pointer. */
export function textToolAnchor(sketch: Sketch, { anchor, editing }: TextTool): TextAnchor | undefined {
  const { entities } = sketchIndex(sketch);
  const text = entities.get(editing ?? "");
  if (text?.kind !== "text") return anchor ? { pos: anchor.pos } : undefined;
  const pos = pointOf(entities, text.anchor);
  return pos && { pos, pointId: text.anchor };
}

/** A little beyond the end of the text, whose width is in units of its height. */
export function textRotateHandle(
  anchor: Vec2,
  { angle, height, align }: TextTool,
  width: number,
  isMirrored: boolean,
): Vec2 {
  const afterAnchor = width * height * { left: 1, center: 0.5, right: 0 }[align];
  const reach = afterAnchor + Math.max(0.8 * height, 2);
  return add2(anchor, scale2(directionAt(angle * DEGREE), isMirrored ? -reach : reach));
}
