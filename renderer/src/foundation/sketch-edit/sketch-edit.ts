import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/** What an edit of a sketch makes of it. Nothing is solved yet: whoever keeps the sketch solves it first. */
export interface SketchEdit {
  readonly sketch: Sketch;
  /** Constraints that the edit added on its own initiative; they give way when the sketch is over-constrained. */
  readonly optional: readonly string[];
  /** Constraints that hold only while this edit is solved, and are gone from the solved sketch. */
  readonly transient?: readonly string[];
  /** The edit only takes away or joins: what now says again what others say gives way, however old it is. */
  readonly shedsRepeats?: boolean;
  /** Lines that are equal may be held parallel instead where that comes to the same, and the edit would be refused. */
  readonly mayRestate?: boolean;
  /** Dimensions that only measure from now on if all that the edit added can hold then, and couldn't otherwise. */
  readonly mayMeasure?: readonly string[];
  /** What is selected afterwards. */
  readonly select?: readonly string[];
}

/** Why an edit cannot apply: one sentence for the user. */
export interface EditRefusal {
  readonly reason: string;
}

/** A position in the sketch, and what it was taken from when the pointer caught something. */
export interface PlacedPoint {
  readonly pos: Vec2;
  /** A point of the sketch, or its origin. */
  readonly pointId?: string;
  /** The line whose middle it is. */
  readonly midpointOf?: string;
  /** The curve that it lies on. */
  readonly curveId?: string;
}
