import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import type { SketchEdit } from "../sketch-edit.ts";

import { addOffsetChain } from "./add-offset-chain.ts";
import { offsetChain } from "./offset-chain.ts";
import { offsetCurve } from "./offset-curve.ts";

/** A curve to offset, alone or with all that it is joined to. */
export interface OffsetRequest {
  readonly curveId: string;
  /** Positive to the left of the curve's own direction. */
  readonly distance: number;
  readonly single: boolean;
}

/** Adds curves beside others and selects them; nothing when one can't be offset so far. */
export function offsetSketchCurves(sketch: Sketch, requests: readonly OffsetRequest[]): SketchEdit | undefined {
  const composer = new SketchComposer(sketch);
  const added: string[] = [];
  for (const { curveId, distance, single } of requests) {
    const chain = offsetChain(sketch, curveId, single);
    if (!chain || Math.abs(distance) < 1e-6) return undefined;
    const curves = chain.curves.flatMap((curve) => offsetCurve(curve, distance) ?? []);
    if (curves.length < chain.curves.length) return undefined;
    const ids = addOffsetChain(composer, curves, chain.isClosed);
    if (!ids) return undefined;
    added.push(...ids);
  }
  return added.length > 0 ? composer.result(added) : undefined;
}
