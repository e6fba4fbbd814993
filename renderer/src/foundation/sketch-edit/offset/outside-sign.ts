import { curveAreaTerm } from "#foundation/geometry/curves/curve-measures.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { offsetChain } from "./offset-chain.ts";

/** The sign of the distances that make the loop through a curve grow; 0 when it is part of none. */
export function offsetOutsideSign(sketch: Sketch, curveId: string, single = false): -1 | 0 | 1 {
  const chain = offsetChain(sketch, curveId, single);
  if (!chain?.isClosed) return 0;
  const area = chain.curves.reduce((sum, curve) => sum + curveAreaTerm(curve), 0);
  return area > 0 ? -1 : 1;
}
