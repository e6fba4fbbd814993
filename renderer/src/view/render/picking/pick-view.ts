import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";

import { isStatic, type ClipPlane, type PickBatch } from "../frame.ts";

/** What the pointer can hit, as seen in one frame. */
export interface PickView {
  readonly viewProj: Matrix4;
  readonly batches: readonly PickBatch[];
  readonly clip: ClipPlane;
  /** As in the frame. */
  readonly pxScale: number;
  readonly lineBias: number;
}

/** Whether both views give the same picture of ids: a hover, say, changes colours but nothing to hit. */
export function samePickView(a: PickView, b: PickView): boolean {
  return (
    a.pxScale === b.pxScale &&
    a.lineBias === b.lineBias &&
    sameNumbers(a.viewProj, b.viewProj) &&
    a.clip.enabled === b.clip.enabled &&
    (!a.clip.enabled || (a.clip.offset === b.clip.offset && sameNumbers(a.clip.normal, b.clip.normal))) &&
    a.batches.length === b.batches.length &&
    a.batches.every((batch, index) => sameBatch(batch, b.batches[index]))
  );
}

function sameBatch(a: PickBatch, b: PickBatch | undefined): boolean {
  if (a === b) return true;
  if (a.kind === "mesh") {
    return (
      b?.kind === "mesh" &&
      a.baseId === b.baseId &&
      a.seeThrough === b.seeThrough &&
      a.lift === b.lift &&
      sameArray(a.positions, b.positions) &&
      sameArray(a.indices, b.indices) &&
      sameArray(a.localIndex, b.localIndex) &&
      sameArray(a.model, b.model)
    );
  }
  if (a.kind === "cut") {
    return (
      b?.kind === "cut" &&
      a.id === b.id &&
      a.plane === b.plane &&
      sameArray(a.positions, b.positions) &&
      sameArray(a.indices, b.indices) &&
      sameArray(a.model, b.model)
    );
  }
  if (a.kind === "lines") {
    return (
      b?.kind === "lines" &&
      a.baseId === b.baseId &&
      a.widthPx === b.widthPx &&
      a.onTop === b.onTop &&
      a.seeThrough === b.seeThrough &&
      sameArray(a.segments, b.segments) &&
      sameArray(a.localIndex, b.localIndex) &&
      sameArray(a.model, b.model)
    );
  }
  return (
    b !== undefined &&
    b.kind === undefined &&
    a.id === b.id &&
    a.mode === b.mode &&
    a.onTop === b.onTop &&
    a.under === b.under &&
    sameArray(a.positions, b.positions)
  );
}

type Numbers = Float32Array | Uint32Array;

/** Marked arrays are large and made once; the others are small and often made anew with the same content. */
const sameArray = (a: Numbers | undefined, b: Numbers | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && !isStatic(a) && !isStatic(b) && sameNumbers(a, b));

function sameNumbers(a: ArrayLike<number>, b: ArrayLike<number>): boolean {
  if (a.length !== b.length) return false;
  for (let index = 0; index < a.length; index += 1) if (a[index] !== b[index]) return false;
  return true;
}
