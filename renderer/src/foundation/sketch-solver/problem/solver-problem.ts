import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { constraintPrimitives } from "./constraint-primitives.ts";
import { copiedShapes } from "./copied-shapes.ts";
import { dimensionPrimitives } from "./dimension-primitives.ts";
import type { Equation } from "./equations.ts";
import { shapePrimitives } from "./shape-primitives.ts";
import { SolverGeometry } from "./solver-geometry.ts";
import type { SolverPrimitives } from "./solver-primitives.ts";

/** What one constraint, dimension or shape asks. */
export interface SolverItem {
  /** The constraint, dimension or entity. */
  readonly ownerId: string;
  /** What makes points an arc or an ellipse; constraints may well say the same. */
  readonly isShape?: boolean;
  /** The last constraint or the last dimension: most likely what an edit has just added. */
  readonly isNewest?: boolean;
  readonly asks: SolverPrimitives;
}

/** A sketch as unknowns and what is asked of them. */
export interface SolverProblem {
  readonly geometry: SolverGeometry;
  /** What the unknowns mean that the sketch itself does not have. */
  readonly definitions: readonly Equation[];
  /**
   * Of several items that say the same the last is the one too many. Constraints may say what makes a shape (copies and
   * slots do), dimensions may not; locks come last, since they hold whatever others leave free.
   */
  readonly items: readonly SolverItem[];
  /** Of the driving dimensions, by id. */
  readonly values: ReadonlyMap<string, number>;
}

/** `values` are those of the driving dimensions by id; a missing one keeps its stored value. */
export function buildSolverPrimitives(sketch: Sketch, values: ReadonlyMap<string, number>): SolverProblem {
  const geometry = new SolverGeometry(sketch);
  const copies = copiedShapes(sketch);
  const constraints = sketch.constraints.map((constraint) => ({
    isLock: constraint.kind === "fixed",
    isNewest: constraint === sketch.constraints.at(-1),
    ownerId: constraint.id,
    asks: constraintPrimitives(geometry, constraint),
  }));
  const shapes = sketch.entities.flatMap((entity) => {
    const asks = copies.has(entity.id) ? undefined : shapePrimitives(geometry, entity);
    return asks ? [{ ownerId: entity.id, isShape: true, asks }] : [];
  });
  const dimensions = sketch.dimensions
    .filter(({ driven }) => !driven)
    .map((dimension) => {
      const value = values.get(dimension.id) ?? dimension.value;
      return {
        ownerId: dimension.id,
        isNewest: dimension === sketch.dimensions.at(-1),
        asks: dimensionPrimitives(geometry, dimension, value),
      };
    });
  const locks = constraints.filter(({ isLock }) => isLock);
  const others = constraints.filter(({ isLock }) => !isLock);
  return {
    geometry,
    definitions: geometry.definitions,
    items: [...others, ...shapes, ...dimensions, ...locks],
    values,
  };
}
