import type { ValueOf } from "../../problem/equations.ts";
import type { Unknown } from "../../problem/unknowns.ts";

/** Something that would rather stay as it is. */
export interface Cost {
  /** A length has two of them; the second one only counts once little is left of it. Places and angles are others. */
  readonly kind: "turn" | "length" | "least length" | "other";
  /** What a change by 1 costs. */
  readonly weight: number;
  /** Costs that share one array follow each other and depend on the same, as the two of a length do. */
  readonly unknowns: readonly Unknown[];
  /** Tells the change since the start, and writes its slope along each of the unknowns. */
  readonly measure: Measure;
}

export type Measure = (valueOf: ValueOf, slopes: Float64Array) => number;

/** The most unknowns that a cost has: as many as a hole midway between two slanting sides. */
export const MOST_TERMS = 10;
