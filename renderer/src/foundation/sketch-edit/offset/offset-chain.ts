import { isClosedCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { isChainClosed, sketchCurveChain, type ChainLink } from "../chain.ts";
import { sketchIndex } from "../sketch-index.ts";

/** What is offset together. */
export interface OffsetChain {
  /** In the direction of the chain. */
  readonly curves: readonly Curve2D[];
  readonly links: readonly ChainLink[];
  readonly isClosed: boolean;
}

/** A curve alone, or with all that it is joined to end to end; nothing when one of the curves can't be built. */
export function offsetChain(sketch: Sketch, curveId: string, single: boolean): OffsetChain | undefined {
  const chain = single ? [{ id: curveId, reversed: false }] : sketchCurveChain(sketch, curveId);
  const byId = new Map(
    sketchIndex(sketch)
      .curves()
      .map(({ id, curve }) => [id, curve]),
  );
  const curves = chain.flatMap(({ id, reversed }) => {
    const curve = byId.get(id);
    return curve ? [reversed ? reverseCurve(curve) : curve] : [];
  });
  const [first] = curves;
  if (!first || curves.length < chain.length) return undefined;
  return {
    curves,
    links: chain,
    isClosed: curves.length > 1 ? isChainClosed(sketch, chain) : isClosedCurve(first),
  };
}
