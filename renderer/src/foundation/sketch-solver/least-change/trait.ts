import type { Cost } from "../solving/minimising/cost.ts";

/** What a trait is about: that decides how it gives way where a shape is pulled, as `dragging/pulled-shapes.ts` tells. */
export type About =
  | "line"
  | "radius"
  | "extent"
  | "gap"
  | "angle"
  | "wall"
  | "alignment"
  | "flush"
  | "twins"
  | "symmetry"
  | "form"
  | "point";

/**
 * Something about a drawing that would rather stay as it is. Of one between two points or sides, the unknowns of the first
 * come first: a drag asks which of them go along.
 */
export interface Trait extends Cost {
  readonly about: About;
}
