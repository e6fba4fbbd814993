import type { Measure } from "../drawing/drawing.ts";
import type { Unknown } from "../problem/unknowns.ts";

/** Something about a drawing that would rather stay as it is. */
export interface Trait {
  /**
   * What its measure tells: how far a line has turned, how dear another length is, how far a limit is passed, of which less
   * costs nothing, or simply how much something else has changed.
   */
  readonly kind: "turn" | "length" | "limit" | "other";
  readonly about: About;
  /** What a change by 1 costs. */
  readonly weight: number;
  /** Traits that share one array follow each other and depend on the same, as the two of a length do. */
  readonly unknowns: readonly Unknown[];
  readonly measure: Measure;
}

/**
 * This decides how a trait gives way where a shape is pulled (`dragging/pulled-shapes.ts`) and what is held firmer on the way
 * (`solving/minimising/least-sum.ts`).
 */
export type About =
  /** How long a side is, or how large a disc. */
  | "side"
  /** How far an arc's ends are from its centre, which comes first. */
  | "radius"
  /** How wide or high an outline is. */
  | "extent"
  /** What is level. */
  | "alignment"
  /** That sides are in line with each other. */
  | "line"
  /** What is as large or as far out as another. */
  | "alike"
  /** That both sides of a wall run along each other. */
  | "parallel"
  | "point"
  /** All else, such as how thick a wall is or how two sides meet. */
  | "form";
