import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import { drawingOf, type Drawing } from "../drawing/drawing.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import { isMet } from "../solving/is-met.ts";
import { minimiseChanges } from "../solving/minimising/minimise-changes.ts";

import { drawingTraits } from "./drawing-traits.ts";

/**
 * Of all places where the geometry has what is asked of it, takes it to the one that changes least of the drawing, in the
 * fewest places: where the sum of all changes, each times its weight, is the smallest. As they aren't squared, a few things
 * change and the rest stays exactly as it was. False where it finds none; then it stays where it is. A drag tells which shapes are pulled, and
 * `keepsWalls` holds sides apart where the outline has crossed itself without.
 */
export function changeLeast(
  problem: SolverProblem,
  sketch: Sketch,
  keepsWalls: boolean,
  pulledIn?: (drawing: Drawing) => PulledShapes | undefined,
): boolean {
  const { items, geometry } = problem;
  const unmet = new Set(items.flatMap((item) => (isMet(item, geometry.unknowns.valueOf) ? [] : [item.ownerId])));
  if (unmet.size === 0) return true;
  const isNew = (id: string): boolean => !pulledIn && unmet.has(id);
  const drawing = drawingOf(sketch, problem, isNew);
  return minimiseChanges(problem, drawingTraits(drawing, pulledIn?.(drawing), keepsWalls));
}
