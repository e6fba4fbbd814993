import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { boxDistance } from "./box3.ts";

interface BodyBox {
  readonly id: string;
  readonly min: Vec3;
  readonly max: Vec3;
}

interface CloseBoxPair {
  readonly a: string;
  readonly b: string;
  /** The bodies are at least this far apart. */
  readonly boxGap: number;
}

/** The pairs that can be at most `gap` apart, in the order of the list. */
export function closeBoxPairs(boxes: readonly BodyBox[], gap: number): readonly CloseBoxPair[] {
  const pairs: CloseBoxPair[] = [];
  for (const [index, a] of boxes.entries()) {
    for (const b of boxes.slice(index + 1)) {
      const boxGap = boxDistance([a.min, a.max], [b.min, b.max]);
      if (boxGap <= gap) pairs.push({ a: a.id, b: b.id, boxGap });
    }
  }
  return pairs;
}
