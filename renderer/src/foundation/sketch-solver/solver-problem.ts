import type { Sketch } from "../sketch/sketch.ts";

import { constraintPrimitives } from "./constraint-primitives.ts";
import { copiedShapes } from "./copied-shapes.ts";
import { dimensionPrimitives } from "./dimension-primitives.ts";
import { shapePrimitives, SolverGeometry } from "./geometry-primitives.ts";
import type { SolverItem } from "./solver-item.ts";

/** A sketch as unknowns and what is asked of them. */
export interface SolverProblem {
  readonly geometry: SolverGeometry;
  /**
   * Of several items that say the same the last is the one too many. Constraints may say what makes a shape (copies and
   * slots do), dimensions may not; locks come last, since they hold whatever others leave free.
   */
  readonly items: readonly SolverItem[];
}

/** `values` are those of the driving dimensions by id; a missing one keeps its stored value. */
export function buildSolverPrimitives(sketch: Sketch, values: ReadonlyMap<string, number>): SolverProblem {
  const geometry = new SolverGeometry(sketch);
  const copies = copiedShapes(sketch);
  const constraints = sketch.constraints.map((constraint): SolverItem => ({
    ownerId: constraint.id,
    ...constraintPrimitives(geometry, constraint),
  }));
  const isLock = (_: SolverItem, index: number): boolean => sketch.constraints[index]?.kind === "fixed";
  const shapes = sketch.entities.flatMap((entity): readonly SolverItem[] => {
    const primitives = copies.has(entity.id) ? undefined : shapePrimitives(geometry, entity);
    return primitives ? [{ ownerId: entity.id, isShape: true, ...primitives }] : [];
  });
  const dimensions = sketch.dimensions
    .filter(({ driven }) => !driven)
    .map((dimension): SolverItem => {
      const value = values.get(dimension.id) ?? dimension.value;
      return { ownerId: dimension.id, ...dimensionPrimitives(geometry, dimension, value) };
    });
  return {
    geometry,
    items: [
      ...constraints.filter((item, index) => !isLock(item, index)),
      ...shapes,
      ...dimensions,
      ...constraints.filter(isLock),
    ],
  };
}
