import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

/** In millimetres. */
const SAME = 1e-6;

/**
 * Once all sides across an outline have their lengths typed, one of these is the sum of the others, and keeps the outline
 * from closing with a side that stays upright. Answers that one, and the one along it if there is.
 */
export function spareLengths(sketch: Sketch, lineId: string): readonly string[] {
  const { entities } = sketchIndex(sketch);
  const sides = sketchCurveChain(sketch, lineId).map(({ id }) => ({ id, ends: lineEndpoints(entities, id) }));
  return ([0, 1] as const).flatMap((axis) => {
    const across = sides.filter(({ ends }) => !ends || Math.abs(ends[1][axis] - ends[0][axis]) > SAME);
    const lengths = sketch.dimensions.filter(
      ({ kind, refs, driven }) =>
        kind === "distance" && !driven && refs.length === 1 && across.some(({ id }) => id === refs[0]),
    );
    if (across.length === 0 || lengths.length < across.length) return [];
    const places = across.flatMap(({ ends }) => ends?.map((end) => end[axis]) ?? []);
    return spareOf(lengths, Math.max(...places) - Math.min(...places));
  });
}

/** The longest, which most likely follows from the others, but not the overall one; of equal ones, the last typed. */
function spareOf(lengths: readonly SketchDimension[], whole: number): readonly string[] {
  const overall = lengths.length > 1 ? lengths.find(({ value }) => Math.abs(value - whole) < SAME) : undefined;
  const [spare] = lengths
    .filter((length) => length !== overall && length.expression === undefined)
    .toReversed()
    .toSorted((a, b) => b.value - a.value);
  return spare ? [spare.id] : [];
}
