import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { sketchCurveChain } from "../chain.ts";
import { sketchIndex } from "../sketch-index.ts";

import type { OffsetRequest } from "./offset-curves.ts";
import { offsetOutsideSign } from "./outside-sign.ts";

/** A curve picked to be offset, with all that it is joined to in "chain" mode. */
export interface OffsetLoop {
  readonly curveId: string;
  /** Goes to the other side than the distance says. */
  readonly flip: boolean;
}

export type OffsetMode = "chain" | "single";

/** The state of the offset tool: what is picked so far. */
export interface OffsetTool {
  readonly kind: "offset";
  /** The first curve, to which the pointer's distance is measured. */
  readonly curveId: string | null;
  readonly loops: readonly OffsetLoop[];
  readonly mode: OffsetMode;
}

export function isOffsetCurve(sketch: Sketch, id: string): boolean {
  const entity = sketchIndex(sketch).entities.get(id);
  return isCurveEntity(entity) && entity.kind !== "text";
}

export const offsetChainIds = (sketch: Sketch, curveId: string): ReadonlySet<string> =>
  new Set(sketchCurveChain(sketch, curveId).map(({ id }) => id));

/** The loop that a curve belongs to already; -1 when none does. */
export const offsetLoopIndex = (
  sketch: Sketch,
  { loops, mode }: Pick<OffsetTool, "loops" | "mode">,
  curveId: string,
): number =>
  loops.findIndex(
    (loop) => loop.curveId === curveId || (mode === "chain" && offsetChainIds(sketch, loop.curveId).has(curveId)),
  );

/** Starts with every selected curve, each loop once. */
export function offsetToolFromSelection(
  sketch: Sketch,
  ids: readonly string[],
  mode: OffsetMode = "chain",
): OffsetTool {
  const loops: OffsetLoop[] = [];
  const tool = { kind: "offset", loops, mode } as const;
  for (const id of ids) {
    const isNew = isOffsetCurve(sketch, id) && offsetLoopIndex(sketch, tool, id) < 0;
    if (isNew) loops.push({ curveId: id, flip: false });
  }
  return { ...tool, curveId: loops[0]?.curveId ?? null };
}

/**
 * Measured from the nearest curve of the chain where the first one is an arc that ends before the pointer. Its circle
 * goes on there, and the inside of a rounded rectangle lies outside of the circles of its corners.
 */
export function offsetToolFacing(sketch: Sketch, tool: OffsetTool, pointer: Vec2): OffsetTool {
  const [first, ...others] = tool.loops;
  const byId = new Map(
    sketchIndex(sketch)
      .curves()
      .map(({ id, curve }) => [id, curve]),
  );
  const picked = byId.get(first?.curveId ?? "");
  if (!first || tool.mode === "single" || picked?.kind !== "arc") return tool;
  const toArc = closestPointOnCurve(picked, pointer).distance;
  if (toArc - Math.abs(picked.r - dist2(picked.c, pointer)) < 1e-9) return tool;
  let nearest = { curveId: first.curveId, distance: toArc };
  for (const curveId of offsetChainIds(sketch, first.curveId)) {
    const curve = byId.get(curveId);
    const distance = curve ? closestPointOnCurve(curve, pointer).distance : Infinity;
    if (distance < nearest.distance) nearest = { curveId, distance };
  }
  const { curveId } = nearest;
  return { ...tool, curveId, loops: [{ ...first, curveId }, ...others] };
}

/** One distance moves all closed loops outwards, or all inwards, whichever way they were drawn. */
export function offsetLoopDistances(
  sketch: Sketch,
  { loops, mode }: OffsetTool,
  distance: number,
): readonly OffsetRequest[] {
  const single = mode === "single";
  const signs = loops.map(({ curveId }) => offsetOutsideSign(sketch, curveId, single));
  return loops.map(({ curveId, flip }, i) => {
    const sameWay = (signs[0] ?? 0) * (signs[i] ?? 0) || 1;
    return { curveId, distance: flip ? -distance * sameWay : distance * sameWay, single };
  });
}
