/*
 * Sums up the session in one short text, where the first case that applies wins.
 */
import type { SketchSession } from "../session/sketch-session.ts";

export const FULLY_CONSTRAINED = "Fully constrained";

export function sketchStatusText({ solving, sketch, dof }: SketchSession): string {
  if (solving) return "Solving…";
  if (sketch.entities.length === 0) return "Empty sketch";
  // Null means not counted yet, unlike 0.
  if (dof === null) return "Analyzing constraints…";
  return dof === 0 ? FULLY_CONSTRAINED : `${dof} ${dof === 1 ? "degree" : "degrees"} of freedom`;
}
