import type { Curve2D } from "#foundation/geometry/curves/curve.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import type { SketchEdit } from "../sketch-edit.ts";

import { addOffsetChain } from "./add-offset-chain.ts";
import { offsetChain } from "./offset-chain.ts";
import { offsetCurvePiece, type OffsetPiece } from "./offset-piece.ts";
import { loopArea, loopSense } from "./outside-sign.ts";

/** A curve to offset, alone or with all that it is joined to. */
export interface OffsetRequest {
  readonly curveId: string;
  /** Positive to the left of the curve's own direction. */
  readonly distance: number;
  readonly single: boolean;
  /** Of curves that run at another distance, by their ids, and likewise to the left of their own direction. */
  readonly distances?: ReadonlyMap<string, number>;
}

/** Adds curves beside others and selects them; nothing when one can't be offset so far, or a loop turns inside out. */
export function offsetSketchCurves(sketch: Sketch, requests: readonly OffsetRequest[]): SketchEdit | undefined {
  const composer = new SketchComposer(sketch);
  const added: string[] = [];
  const loops: { readonly before: readonly Curve2D[]; readonly firstId: string }[] = [];
  for (const { curveId, distance, single, distances } of requests) {
    const chain = offsetChain(sketch, curveId, single);
    if (!chain || Math.abs(distance) < 1e-6) return undefined;
    const sources: string[] = [];
    const curves: OffsetPiece[] = [];
    // A rounding that is smaller than the distance leaves a sharp corner between its neighbours.
    const isLoose = (i: number) => !chain.isClosed && (i === 0 || i === chain.curves.length - 1);
    for (const [i, curve] of chain.curves.entries()) {
      const { id = "", reversed = false } = chain.links[i] ?? {};
      const own = distances?.get(id) ?? (reversed ? -distance : distance);
      const beside = offsetCurvePiece(curve, reversed ? -own : own);
      if (beside) {
        sources.push(id);
        curves.push(beside);
      } else if (curve.kind !== "arc" || isLoose(i)) return undefined;
    }
    const ids = addOffsetChain(composer, curves, chain.isClosed);
    if (!ids) return undefined;
    added.push(...ids);
    if (ids.length === sources.length) linkToProjection(composer, sources, ids);
    if (chain.isClosed) loops.push({ before: chain.curves, firstId: ids[0] ?? "" });
  }
  if (added.length === 0) return undefined;
  const edit = composer.result(added);
  return loops.some(({ before, firstId }) => turnsInsideOut(before, edit.sketch, firstId)) ? undefined : edit;
}

/** A lip inside the rim of a case is to stay there when the case grows, and so is what was offset from the lip. */
function linkToProjection({ projections }: SketchComposer, sources: readonly string[], ids: readonly string[]): void {
  const projection = projections.items.find(({ entities, offsets = [] }) =>
    [entities, ...offsets.map(Object.values<string>)].some((known) => sources.every((id) => known.includes(id))),
  );
  if (!projection) return;
  const curves = Object.fromEntries(sources.map((source, i) => [source, ids[i] ?? ""]));
  projections.set({ ...projection, offsets: [...(projection.offsets ?? []), curves] });
}

/** Where a loop is too narrow for the distance, its sides pass each other. What crossed itself before may do as it likes. */
function turnsInsideOut(before: readonly Curve2D[], sketch: Sketch, firstId: string): boolean {
  const after = offsetChain(sketch, firstId, false)?.curves ?? [];
  const [first] = before;
  // An arc always runs counter-clockwise in a sketch, and then takes the loop along.
  const isReversed = first?.kind === "arc" && first.sweep < 0;
  const sense = Math.sign(loopArea(after)) * (isReversed ? -1 : 1);
  return sense !== Math.sign(loopArea(before)) && loopSense(before) !== 0;
}
