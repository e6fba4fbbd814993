import type { ValueOf } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

/** Something about a drawing that would rather stay as it is. */
export interface Trait {
  /** A limit costs nothing up to there: a length has one, too, for when little is left of it. Places and angles are others. */
  readonly kind: "turn" | "length" | "limit" | "other";
  readonly about: About;
  /** What a change by 1 costs. */
  readonly weight: number;
  /**
   * Of a trait between two points or sides, those of the first come first: a drag asks which of them go along. Traits that
   * share one array follow each other and depend on the same, as the two of a length do.
   */
  readonly unknowns: readonly Unknown[];
  /**
   * Tells the change since the start, and writes its slope along each of the unknowns. Less costs as much as more, but of a
   * limit only what is beyond it does.
   */
  readonly measure: Measure;
}

/** Of a length, only what it costs once little is left. */
export const limitsIn = (traits: readonly Trait[]): readonly Trait[] => traits.filter(({ kind }) => kind === "limit");

export type Measure = (valueOf: ValueOf, slopes: Float64Array) => number;

/** The most unknowns that a trait has: as many as a hole midway between two slanting sides. */
export const MOST_TERMS = 10;

/**
 * This decides how a trait gives way where a shape is pulled (`dragging/pulled-shapes.ts`) and what is held firmer on the way
 * (`solving/minimising/least-sum.ts`).
 */
export type About =
  | "line"
  | "radius"
  /** The width or height of an outline. */
  | "extent"
  /** A distance across, such as the thickness of a wall. */
  | "gap"
  /** Between two sides. */
  | "angle"
  /** How an arc is bent, a wall leans, or where on a disc something ends. */
  | "form"
  /** What is level. */
  | "alignment"
  /** What is as large or as far out as another. */
  | "alike"
  | "point";
