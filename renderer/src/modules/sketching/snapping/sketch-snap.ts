import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

export type BodyPointKind = "vertex" | "edgeMidpoint" | "circleCenter";

/** Why a position has moved. */
export type SnapHint =
  | "endpoint"
  | "center"
  | "origin"
  | "midpoint"
  | "horizontal"
  | "vertical"
  | "perpendicular"
  | "parallel"
  | "on"
  | "farEdge"
  | "grid"
  | BodyPointKind;

/** Where the pointer was pulled to, and the constraints that a tool may take from that. */
export interface SketchSnap extends PlacedPoint {
  /** Where the pointer itself is: beside a curve that it has caught, only this tells on which side. */
  readonly cursor?: Vec2;
  readonly hints: readonly SnapHint[];
  /** Dashed lines, each of which ends at the position. */
  readonly guides: readonly (readonly [from: Vec2, to: Vec2])[];
  /** How the segment from the anchor runs. */
  readonly horizontal?: true;
  readonly vertical?: true;
  readonly perpendicularTo?: string;
  readonly parallelTo?: string;
}

/** Where the next segment of a tool starts. */
export interface SnapAnchor {
  readonly pos: Vec2;
  readonly pointId?: string;
  /** The line that was drawn last and ends here. */
  readonly lineId?: string;
}

export const unsnapped = (pos: Vec2): SketchSnap => ({ pos, hints: [], guides: [] });
