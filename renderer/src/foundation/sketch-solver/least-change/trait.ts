import type { Measured } from "../drawing/drawing.ts";

/**
 * Something about a drawing that would rather stay as it is. Traits that share one measure, as the two of a length do, follow
 * each other: it is taken once for both.
 */
export interface Trait extends Measured {
  /**
   * What its change tells (`prices.ts`): how far a line has turned, how dear another length is, how far a limit is passed, of
   * which less costs nothing, or simply how much something else has changed.
   */
  readonly kind: "turn" | "length" | "limit" | "other";
  readonly about: About;
  /** What a change by 1 costs. */
  readonly weight: number;
  /** It changes by shares of this. */
  readonly size: number;
  /** Of something that is to be left, the share down to which it is free; 0 of all else. */
  readonly freeTo: number;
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
