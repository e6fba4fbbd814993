import { fieldsOf } from "#foundation/basics/values/fields-of.ts";

import { booleanOr } from "./stored-values.ts";

/** What the pointer snaps to. */
export interface SnapSwitches {
  /** End points, centres and the origin. */
  readonly points: boolean;
  readonly midpoints: boolean;
  /** Horizontals, verticals, and lines through points. */
  readonly guidelines: boolean;
  readonly curves: boolean;
  /** Adds constraints to what is drawn. */
  readonly autoConstrain: boolean;
  /** Vertices, middles of edges and centres of holes. */
  readonly bodyPoints: boolean;
  /** Edges that don't lie on the plane of the sketch. */
  readonly farEdges: boolean;
  /** Dragged arrows stop level with faces, edges and roundings. */
  readonly geometry: boolean;
}

export function parseSnapSwitches(value: unknown): SnapSwitches {
  const stored = fieldsOf(value);
  return {
    points: booleanOr(stored.points, true),
    midpoints: booleanOr(stored.midpoints, true),
    guidelines: booleanOr(stored.guidelines, true),
    curves: booleanOr(stored.curves, true),
    autoConstrain: booleanOr(stored.autoConstrain, true),
    bodyPoints: booleanOr(stored.bodyPoints, true),
    farEdges: booleanOr(stored.farEdges, true),
    geometry: booleanOr(stored.geometry, true),
  };
}
