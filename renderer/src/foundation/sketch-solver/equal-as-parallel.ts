import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

/**
 * Parallel lines in place of equal ones; nothing where other constraints are named too. The equal legs between two
 * parallels become upright when one of them does, but there a small lean changes their lengths so little that the solver
 * takes the constraint for a repetition.
 */
export function equalAsParallel(sketch: Sketch, redundant: readonly string[]): Sketch | undefined {
  const { entities } = sketchIndex(sketch);
  const named = sketch.constraints.filter(({ id }) => redundant.includes(id));
  const areEqualLines =
    named.length === redundant.length &&
    named.every(({ kind, refs }) => kind === "equal" && refs.every((ref) => entities.get(ref)?.kind === "line"));
  if (!areEqualLines) return undefined;
  const constraints = sketch.constraints.map((constraint) =>
    named.includes(constraint) ? ({ ...constraint, kind: "parallel" } as const) : constraint,
  );
  return { ...sketch, constraints };
}

/** Whether the lines of these constraints are equally long. */
export function areEqual(sketch: Sketch, constraintIds: readonly string[]): boolean {
  const { entities } = sketchIndex(sketch);
  return sketch.constraints.every(({ id, refs }) => {
    if (!constraintIds.includes(id)) return true;
    const [a = 0, b = 0] = refs.map((ref) => measureSketchDimension(entities, "distance", [ref]));
    return Math.abs(a - b) < 1e-6;
  });
}
