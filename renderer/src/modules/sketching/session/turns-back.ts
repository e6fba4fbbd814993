import { dot2 } from "#foundation/basics/math/vec2.ts";
import { sharedEnds } from "#foundation/model/sketch/shared-ends.ts";
import { entityMap, type EntityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { directionFromEnd } from "#foundation/sketch-edit/direction-from-end.ts";

/**
 * Whether a curve that ran on smoothly into the next one now turns back where they meet. That is tangent, too, but it
 * leaves a slot inside out.
 */
export function turnsBack(sketch: Sketch, before: Sketch): boolean {
  const [now, earlier] = [entityMap(sketch), entityMap(before)];
  return sketch.constraints.some(({ kind, refs: [first = "", second = ""] }) => {
    if (kind !== "tangent") return false;
    return sharedEnds(now.get(first), now.get(second)).some(
      (joint) => isSharp(now, [first, second], joint) && !isSharp(earlier, [first, second], joint),
    );
  });
}

function isSharp(entities: EntityMap, curves: readonly [string, string], joint: string): boolean {
  const [a, b] = curves.map((id) => directionFromEnd(entities, id, joint));
  return a !== undefined && b !== undefined && dot2(a, b) > 0;
}
