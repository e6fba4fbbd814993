import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import type { Drawing } from "../drawing/drawing.ts";
import { drawingOf } from "../drawing/read-drawing.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import { isMet } from "../solving/is-met.ts";
import { minimiseChanges } from "../solving/minimising/minimise-changes.ts";

import { drawingTraits } from "./drawing-traits.ts";
import { withShown } from "./with-shown.ts";

interface Circumstances {
  /** Tells which shapes a drag pulls. */
  readonly pulledIn?: (drawing: Drawing) => PulledShapes | undefined;
  /** What the user sees, where the sketch is as it was drawn first: of what costs about as much, that stays. */
  readonly shown?: Sketch | undefined;
}

/**
 * Of all places where the geometry has what is asked of it, takes it to the one that changes least of the drawing, in the
 * fewest places: where the sum of all changes, each times its weight, is the smallest. As they aren't squared, a few things
 * change and the rest stays exactly as it was. False where it finds none; then it stays where it is.
 */
export function changeLeast(problem: SolverProblem, sketch: Sketch, { pulledIn, shown }: Circumstances): boolean {
  const { items, geometry } = problem;
  const unmet = new Set(items.flatMap((item) => (isMet(item, geometry.unknowns.valueOf) ? [] : [item.ownerId])));
  if (unmet.size === 0) return true;
  // What a drag breaks held before, and still counts.
  const isUnmet = (id: string): boolean => !pulledIn && unmet.has(id);
  const drawing = drawingOf(sketch, geometry, isUnmet);
  const traits = drawingTraits(drawing, pulledIn?.(drawing));
  return minimiseChanges(problem, shown ? withShown(traits, drawing, shown) : traits);
}
